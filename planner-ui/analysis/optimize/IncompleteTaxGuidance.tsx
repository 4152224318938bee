import { Link } from 'react-router';
import type { Plan } from '#engine/model/plan.ts';
import { STATE_TAX_WORKSHEET_ANCHOR } from '../../editor/assumptions/yearFacts.ts';
import { Notice } from '../../kit/Notice.tsx';
import { type IncompleteYearEvidence, stateTaxIncompleteGuidance } from './incompleteTaxTexts.ts';

interface StateTaxIncompleteGuidancePanelProps {
  readonly plan: Plan;
  readonly incompleteYears: readonly number[];
  readonly evidence: readonly IncompleteYearEvidence[];
}

/** Which facts keep conversions from being compared, with the way to where they are entered. */
export function StateTaxIncompleteGuidancePanel({
  plan,
  incompleteYears,
  evidence,
}: StateTaxIncompleteGuidancePanelProps) {
  const guidance = stateTaxIncompleteGuidance(incompleteYears, evidence);
  if (guidance === null) return null;
  const { summary, details, worksheetLinkLabel, accountsLinkLabel } = guidance;
  return (
    <Notice kind="warn">
      <p>{summary}</p>
      {details.length > 0 && (
        <ul>
          {details.map((detail) => (
            <li key={detail}>{detail}</li>
          ))}
        </ul>
      )}
      {worksheetLinkLabel && (
        <p>
          <Link to={`/plan/${plan.id}/assumptions#${STATE_TAX_WORKSHEET_ANCHOR}`}>
            {worksheetLinkLabel}
          </Link>
        </p>
      )}
      {accountsLinkLabel && (
        <p>
          <Link to={`/plan/${plan.id}/accounts`}>{accountsLinkLabel}</Link>
        </p>
      )}
    </Notice>
  );
}
