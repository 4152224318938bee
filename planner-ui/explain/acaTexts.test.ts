import '#engine/params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { exampleOf } from '../examples/testing/exampleOf.ts';
import { acaReportStatus, acaVetoExplanation } from './acaTexts.ts';

const plan = exampleOf('early-retiree-aca');
const { healthcare } = plan.expenses;
const { years } = projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR }).result;

test('the report says how far the credit of its plan is priced', () => {
  const statusOf = (selected: typeof years) => acaReportStatus(plan, selected);
  // The credit has no published figures for the last year before Medicare.
  expect(statusOf(years)).toBe(
    ', ACA credit modeled for supported years; unsupported years use gross premium; 2027 with projected income-tax brackets',
  );
  expect(statusOf(years.slice(0, 1))).toBe(', ACA credit modeled for evidenced years');
  expect(statusOf(years.slice(2))).toBe(
    ', ACA credit not modeled; unsupported years use gross premium',
  );
  expect(statusOf(years.slice(3))).toBe(', ACA credit requested; annual evidence required');
  healthcare.applyAcaCredit = false;
  expect(statusOf(years)).toBe('');
});

test('the report says which edits took out the premiums', () => {
  const edited = {
    expenses: {
      healthcare: {
        ...healthcare,
        applyAcaCredit: true,
        acaYearsRemoved: [
          { edit: 'partnerAdded' as const, years: [2026] },
          { edit: 'exampleNoLongerMatched' as const, years: [2027] },
          { edit: 'filingStatusChanged' as const, years: [2028] },
        ],
      },
    },
  };
  const unpriced = years.flatMap(({ year, aca }) =>
    aca
      ? {
          year,
          aca: {
            ...aca,
            readiness: 'nonActionable' as const,
            supportCodes: ['missing-year-contract' as const],
          },
        }
      : [],
  );
  expect(acaReportStatus(edited, unpriced)).toBe(
    ", ACA credit not modeled; unsupported years use gross premium; the credit details were removed by adding a partner and changing the filing status; the library example's credit details no longer matched the plan's premium and were already left out",
  );
});

test.each([
  [
    [2028],
    ['tax-year-parameters-unsupported'],
    /coverage in 2028, and Corvanta doesn't have the credit's figures for that year yet\..*while it stays unpriced\.$/,
  ],
  [
    [2029, 2028],
    ['missing-year-contract', 'tax-year-parameters-unsupported'],
    /evidence for 2028, 2029, and 2030 could not be priced.*in those years.*while they stay unpriced\.$/,
  ],
])('no schedule is recommended while the credit of %j has no price', (early, codes, expected) => {
  const candidateNonActionableYears = early.length > 1 ? [2030] : [];
  const veto = {
    baselineNonActionableYears: early,
    candidateNonActionableYears,
    supportCodes: codes,
    vetoedCandidateIds: [],
  };
  expect(acaVetoExplanation(veto)).toMatch(expected);
  expect(acaVetoExplanation({ ...veto, vetoedCandidateIds: ['fill'] })).toMatch(
    / A blocked candidate row can still show favorable deltas\./,
  );
});
