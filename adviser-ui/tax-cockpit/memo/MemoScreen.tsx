import { Link, useParams } from 'react-router';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useReadFor } from '../../library/useReadFor.ts';
import { AsksWhoIsWorking } from '../../shell/AsksWhoIsWorking.tsx';
import { MemoWorkbench } from './MemoWorkbench.tsx';
import { readCpaMemo } from './readCpaMemo.ts';

/** The page with a memo to a household's tax preparer about an adopted checklist. */
export function MemoScreen({ desktop }: Pick<SitePageProps, 'desktop'>) {
  const { memoId = '' } = useParams();
  return (
    desktop && (
      <AsksWhoIsWorking adviser={desktop.adviser} title="CPA memo">
        <Memo key={memoId} desktop={desktop} memoId={memoId} />
      </AsksWhoIsWorking>
    )
  );
}

interface MemoProps {
  readonly desktop: DesktopApi;
  readonly memoId: string;
}

function Memo({ desktop, memoId }: MemoProps) {
  const read = useReadFor(memoId, () => readCpaMemo(desktop.library, memoId));
  if (read?.ok) return <MemoWorkbench desktop={desktop} read={read} />;
  return (
    <Workbench left="sheet">
      <Pane label="Memo" head={<h1>CPA memo</h1>}>
        {read && (
          <>
            <p role="alert">{read.error}</p>
            <Link to="/">← Back to library</Link>
          </>
        )}
      </Pane>
    </Workbench>
  );
}
