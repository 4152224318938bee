import type { SocialSecurityIncome } from '#engine/model/plan.ts';
import { NumberField } from '../../form/NumberField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { CREDITS_FOR_ELIGIBILITY, estimateCredits } from './credits.ts';

interface EligibilityNoteProps {
  readonly stream: SocialSecurityIncome;
  readonly streamIndex: number;
  readonly onCommitCredits: (credits: number | null) => void;
}

/** Asks for a person's work credits, and warns if they are too few for a benefit of their own. */
export function EligibilityNote({ stream, streamIndex, onCommitCredits }: EligibilityNoteProps) {
  const { credits, eligible, estimated } = estimateCredits(stream.earnings, stream.coveredQuarters);
  // A benefit copied from a statement says nothing about the years of work behind it, so there is
  // nothing to warn about.
  const isUnknown = estimated && !stream.earnings?.length && stream.piaMonthly !== null;
  return (
    <>
      <Fields>
        <NumberField
          help="SSA 'credits' (formerly quarters of coverage). You generally need 40 (about 10 years of covered work) to qualify for your own retirement benefit. Leave blank to estimate from the earnings above; set it if you know the exact number."
          hint={
            estimated
              ? `Blank = estimated ${credits} from your earnings (${CREDITS_FOR_ELIGIBILITY} needed).`
              : `${CREDITS_FOR_ELIGIBILITY} needed to qualify.`
          }
          path={`incomes.${streamIndex}.coveredQuarters`}
          allowNull
          value={stream.coveredQuarters ?? null}
          onCommit={(entry) => onCommitCredits(entry && Math.round(entry))}
        />
      </Fields>
      {!eligible && !isUnknown && (
        <Notice kind="warn">
          {estimated ? 'Estimated' : 'Entered'} {credits} of the {CREDITS_FOR_ELIGIBILITY} credits
          needed, not yet eligible for a personal retirement benefit. Add covered-work years above
          or set the credit count if the estimate is off (it counts up to 4 credits a year at each
          year's SSA earnings amount).
        </Notice>
      )}
    </>
  );
}
