/*
 * Chooses by the review id in the address between the list of annual reviews and the sheet of one.
 * Nothing is rendered as long as desktop is falsy.
 */
import { useParams } from 'react-router';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { AsksWhoIsWorking } from '../shell/AsksWhoIsWorking.tsx';
import { AnnualReviewList } from './AnnualReviewList.tsx';
import { AnnualReviewSheet } from './AnnualReviewSheet.tsx';
import { useAnnualReviewLists } from './useAnnualReviewLists.ts';

/** The yearly reviews of the firm's clients: the list of all, or the one in the address. */
export function AnnualReviewScreen({ desktop }: Pick<SitePageProps, 'desktop'>) {
  return (
    desktop && (
      <AsksWhoIsWorking adviser={desktop.adviser} title="Annual reviews">
        <AnnualReviewRoute desktop={desktop} />
      </AsksWhoIsWorking>
    )
  );
}

/**
 * Calls useAnnualReviewLists above the choice, so the list and the sheet are handed the same lists
 * object.
 */
function AnnualReviewRoute({ desktop }: { readonly desktop: DesktopApi }) {
  const { reviewId } = useParams();
  const lists = useAnnualReviewLists(desktop);
  // The key makes React build a new sheet when the id changes, so state of one review is not
  // carried into the next.
  return reviewId === undefined ? (
    <AnnualReviewList desktop={desktop} lists={lists} />
  ) : (
    <AnnualReviewSheet key={reviewId} reviewId={reviewId} desktop={desktop} lists={lists} />
  );
}
