import type { ClaimAgeSweepRow } from '#engine/decisions/claimAgeSweep.ts';
import { possessiveOf } from '#engine/model/possessiveOf.ts';
import {
  canChooseClaimAge,
  type SocialSecurityClaimant,
} from '#engine/socialSecurity/openClaims.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { Notice } from '../../kit/Notice.tsx';

interface CoupleStrategyPanelProps {
  readonly claimants: readonly SocialSecurityClaimant[];
  readonly startYear: number;
  /** The claim ages that do better than the plan's own. Null if none are known. */
  readonly best: ClaimAgeSweepRow | null;
}

/** Says whose claim a couple should delay for the survivor's sake, and whether `best` does so. */
export function CoupleStrategyPanel({ claimants, startYear, best }: CoupleStrategyPanelProps) {
  const [higher, lower, ...others] = claimants.toSorted((a, b) => b.piaMonthly - a.piaMonthly);
  if (!higher || !lower || others.length > 0) return null;
  const isEqual = higher.piaMonthly === lower.piaMonthly;
  const advised = isEqual ? [higher, lower] : [higher];
  if (!advised.every((claimant) => canChooseClaimAge(claimant, startYear))) return null;
  const yearly = ({ piaMonthly }: SocialSecurityClaimant) => fmtMoneyCompact(12 * piaMonthly);
  if (isEqual) {
    return (
      <Notice kind="info">
        Both full-retirement-age benefits (PIA) are about {yearly(higher)}/yr. When the first spouse
        dies the survivor keeps the larger of the two checks, so delaying either claim raises the
        survivor floor.
      </Notice>
    );
  }
  const higherName = <strong>{higher.person.name}</strong>;
  const lowerName = <strong>{lower.person.name}</strong>;
  const higherAge = best?.claimByPersonId[higher.person.id];
  const lowerAge = best?.claimByPersonId[lower.person.id];
  return (
    <Notice kind="info">
      {higherName} has the larger full-retirement-age benefit (PIA): {yearly(higher)}/yr against{' '}
      {yearly(lower)}/yr for {lower.person.name}. After the first death the survivor keeps only the
      larger check, so delaying <strong>{possessiveOf(higher.person.name)}</strong> claim protects
      whoever lives longest.
      {higherAge !== undefined && lowerAge !== undefined && (
        <>
          {' '}
          {higherAge >= lowerAge ? (
            <>
              The top-ranked strategy above follows the common pattern: {lowerName} claims at{' '}
              {lowerAge} and {higherName} at {higherAge}, which also keeps the larger check for the
              survivor. It ranks first on the objective you chose, not on survivor protection alone.
            </>
          ) : (
            <>
              Here the top-ranked strategy has {higherName} ({higherAge}) claim before {lowerName} (
              {lowerAge}), the reverse of the common pattern: on the objective you chose, this
              plan's taxes and balances rank it first.
            </>
          )}
        </>
      )}
    </Notice>
  );
}
