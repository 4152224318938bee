/*
 * Weighs the home that a household lives in against its investable savings, and proposes a
 * reverse-mortgage credit line when the home is large beside them. The finder first rules out
 * households by age, home and savings, then estimates the line from the youngest person's age, and
 * returns one finding. That finding holds both the text and a plan patch that opens the line in
 * the projection's first year.
 */
import { startingInvestableOf } from '../../decisions/spendingSolver.ts';
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import type { Account } from '../../model/accounts.ts';
import { dobYear } from '../../model/household.ts';
import type { Property } from '../../model/propertyAndDebt.ts';
import { hecmPrincipalLimitFactorPct } from '../../params/lookups.ts';
import type { DetectorContext } from '../card.ts';
import { formatEvidencePercent } from '../cardText.ts';
import { type Finding, previewableDetector } from '../detector.ts';
import { MIN_HOME_TO_INVESTABLE_RATIO, MIN_HOME_VALUE_DOLLARS } from './thresholds.ts';

/**
 * The comparison below is strict, so a person who counts as 62 qualifies.
 */
const YOUNGEST_BORROWER_AGE = 62;

/**
 * Points out a home that could carry the household through bad markets (HECM: a reverse mortgage).
 */
export const hecmBuffer = previewableDetector({
  id: 'hecm-buffer-candidate',
  category: 'longevity-insurance-geography',
  version: 1,
  // The proposed credit line is drawn on after a year of losses. Random markets have such years,
  // but a projection with steady growth has none.
  previewsMonteCarlo: true,
  name: 'HECM buffer',
  find: findHomeEquity,
});

function findHomeEquity({ plan, projection, params }: DetectorContext): Finding | null {
  const { accounts, household } = plan;
  const { startYear: year } = projection;
  // Age is a difference of calendar years, so a birthday late in the start year already counts.
  // The youngest person decides for the whole household: with people of 66 and 61 the result is
  // 61, and there is no card.
  const youngestAge = Math.min(...household.people.map(({ dob }) => year - dobYear(dob)));
  // If several homes qualify, the first in plan order is taken. The patch below finds it again by
  // object identity, so a copy made here would leave the patch without a credit line.
  const home = accounts.find(isUnpledgedHome);
  const investable = startingInvestableOf(plan);
  // Savings of zero or less must be ruled out before the ratio test, which would otherwise let the
  // home pass however small it is beside them.
  if (youngestAge < YOUNGEST_BORROWER_AGE || home === undefined || investable <= 0) return null;
  if (home.value < investable * MIN_HOME_TO_INVESTABLE_RATIO) return null;

  const factorPct = hecmPrincipalLimitFactorPct(params, youngestAge);
  const { defaultGrowthRatePct: growthRatePct } = params.hecm;
  const homeValue = wholeDollars(home.value);
  const portfolio = wholeDollars(investable);
  // The factor is a percentage of the home's value: at a factor of 40, a home of 400,000 would
  // give a line of 160,000. This amount is for the text and evidence; the patch does not carry it.
  const line = wholeDollars((factorPct / 100) * home.value);
  return {
    title: 'Your home equity could backstop market downturns',
    rationale: `${home.name} (~${homeValue}) rivals your ${portfolio} portfolio. A HECM line of credit opened now would start near ${line} (${formatEvidencePercent(factorPct)} of value at age ${youngestAge}, published factor tables) and grow ~${growthRatePct}%/yr regardless of home value. Drawing tax-free after down years, instead of selling depressed assets, is the coordinated buffer strategy; costs are real (financed fees, a growing loan) and the loan is repaid from the home, non-recourse.`,
    impact: {
      qualitative:
        'Preview the line against your full plan (best seen on the Monte Carlo page, where down-year draws actually trigger): steadier bad-path spending at the cost of home equity in the estate.',
    },
    confidence: 'medium',
    severity: 'info',
    evidence: [
      { label: 'Home value', value: homeValue, year },
      { label: 'Investable portfolio', value: portfolio, year },
      { label: 'Youngest borrower age', value: String(youngestAge), year },
      { label: 'Illustrative credit line', value: line, year },
    ],
    plannerRoute: 'accounts',
    action: {
      kind: 'preview-scenario',
      scenarioName: 'Model a HECM line of credit (coordinated draws)',
      patch: {
        accounts: accounts.map((account) =>
          account === home
            ? { ...home, hecm: { openYear: year, growthRatePct, drawPolicy: 'coordinated' } }
            : account,
        ),
      },
    },
  };
}

/** Whether a home is worth a new credit line. A planned sale would close the line. */
function isUnpledgedHome(account: Account): account is Property {
  // A sale year that is set, even a distant one, rules the home out, and so does a credit line
  // that it already has. A value of exactly the minimum is not enough.
  return (
    account.type === 'property' &&
    account.primaryResidence === true &&
    account.hecm === undefined &&
    account.plannedSaleYear === null &&
    account.value > MIN_HOME_VALUE_DOLLARS
  );
}
