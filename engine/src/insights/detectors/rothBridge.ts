import { wholeDollars } from '../../foundation/wholeDollars.ts';
import { selectedLogicalBalanceAccounts } from '../../model/accountIdentity.ts';
import { dobYear } from '../../model/household.ts';
import type { Plan } from '../../model/planSchema.ts';
import { plansConversions } from '../../model/strategies.ts';
import { rmdStartAgeForBirthYear } from '../../params/lookups.ts';
import { isBeforeRmds } from '../../projection/isBeforeRmds.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import type { DetectorContext } from '../card.ts';
import { type Finding, previewableDetector } from '../detector.ts';
import { bracketFillPatch } from './bracketFillPatch.ts';
import { MAX_YEARS_AHEAD } from './thresholds.ts';

const MIN_CONVERTIBLE_DOLLARS = 10_000;
const LOW_WAGES_DOLLARS = 10_000;

/**
 * Points out the years between work and required distributions, in which conversions may cost
 * little.
 */
export const rothBridge = previewableDetector({
  id: 'roth-bridge-headroom',
  category: 'tax-brackets',
  version: 1,
  name: 'Roth bridge headroom',
  find: findBridgeYears,
});

function findBridgeYears({ plan, projection }: DetectorContext): Finding | null {
  const { years } = projection.result;
  const [first] = years;
  const convertible = convertibleBalanceOf(plan);
  if (plansConversions(plan.strategies) || first === undefined) return null;
  if (convertible(first) < MIN_CONVERTIBLE_DOLLARS) return null;

  const isBridgeYear = (year: YearResult) =>
    year.incomes.wages < LOW_WAGES_DOLLARS &&
    isBeforeRmds(year) &&
    convertible(year) > MIN_CONVERTIBLE_DOLLARS;
  const start = years.findIndex(isBridgeYear);
  if (start === -1) return null;
  const end = years.findIndex((year, index) => index > start && !isBridgeYear(year));
  const bridge = years.slice(start, end === -1 ? undefined : end);
  const startYear = bridge[0]?.year ?? projection.startYear;
  const endYear = bridge.at(-1)?.year ?? startYear;
  if (startYear > projection.startYear + MAX_YEARS_AHEAD) return null;
  return {
    title: 'Test Roth conversion bridge years',
    rationale: `You have low-income bridge years from ${startYear} to ${endYear} before ${endOfBridge(plan, endYear)}. A bracket-fill Roth conversion scenario is worth previewing against your full projection before treating it as a recommendation.`,
    impact: {
      qualitative:
        'Preview a lower-bracket conversion scenario; taxes, healthcare cliffs, and liquidity can still make it unattractive.',
    },
    confidence: 'medium',
    severity: 'attention',
    evidence: [
      {
        label: 'Owner-convertible traditional balance',
        value: `${wholeDollars(convertible(first))} at the end of ${projection.startYear}`,
        year: projection.startYear,
      },
      { label: 'First low-income bridge year', value: String(startYear), year: startYear },
      { label: 'Last low-income bridge year', value: String(endYear), year: endYear },
    ],
    learnSlug: 'roth-conversion-basics',
    plannerRoute: 'strategy',
    action: {
      kind: 'preview-scenario',
      scenarioName: 'Convert to top of 12% bracket',
      patch: bracketFillPatch(plan, startYear, endYear),
    },
  };
}

/**
 * Says when the bridge ends. One partner may have RMDs already while the other is still too young
 * for them.
 */
function endOfBridge({ household }: Plan, lastYear: number): string {
  const hasBegun = household.people.some(({ dob }) => {
    const birthYear = dobYear(dob);
    return birthYear + rmdStartAgeForBirthYear(birthYear) <= lastYear;
  });
  return hasBegun ? 'the younger of you reaches RMD age' : 'RMDs begin';
}

function convertibleBalanceOf({ accounts }: Plan): (year: YearResult) => number {
  const ids = selectedLogicalBalanceAccounts(accounts)
    .filter((account) => account.type === 'traditional' && account.inherited === undefined)
    .map(({ id }) => id);
  return ({ balances }) => ids.reduce((sum, id) => sum + (balances[id] ?? 0), 0);
}
