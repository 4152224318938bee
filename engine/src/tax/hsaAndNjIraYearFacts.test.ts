/*
 * These tests put stored yearly evidence into a plan through `coupleWithStateFacts` and check what
 * the two lookup functions make of it. Both lookups return undefined when the year is unknown and
 * an empty list when there are surely no accounts, so the assertions keep these results apart. The
 * HSA tests also pass projected rows, which are merged into the stored ones by account and owner.
 * The IRA tests check how rows are grouped by owner, and when gaps or contradictions make a pool
 * incomplete.
 */
import { describe, expect, test } from 'vitest';
import type {
  AnnualEvidenceCompleteness,
  StateHsaYearEvidence,
  StateIraBasisYearEvidence,
} from '../model/stateTaxFacts.ts';
import {
  hsaAccountYearFactsForYear,
  njIraOwnerPoolsForYear,
  type ProjectedHsaYear,
} from './hsaAndNjIraYearFacts.ts';
import { coupleWithStateFacts, provenance } from './testing/coupleWithStateFacts.ts';

const known = (amount: number) => ({ known: true, amount });
const unknown = { known: false };
/**
 * Builds only the completeness mark for New Jersey in 2030, so that a case can spread it beside
 * stored rows or use it alone.
 */
const marked = (marks: Partial<AnnualEvidenceCompleteness>) => ({
  annualEvidenceCompleteness: [{ taxYear: 2030, state: 'NJ', provenance, ...marks }],
});

describe('the HSA accounts of a year', () => {
  const evidence: StateHsaYearEvidence = {
    taxYear: 2030,
    accountId: 'hsa',
    ownerPersonId: 'ann',
    state: 'NJ',
    federalHsaDeduction: 1_200,
    interest: 0,
    provenance,
  };
  // The second row differs only in its state. Without the state filter, the account would come
  // back twice for New Jersey.
  const stored = { hsaYearEvidence: [evidence, { ...evidence, state: 'CA' }] };
  const projected: ProjectedHsaYear = {
    accountId: 'hsa',
    ownerPersonId: 'ann',
    federalHsaDeduction: 0,
  };

  // An empty projection counts as an answer, so it gives 0 where a missing one gives undefined.
  // The mark `unknown` ends the lookup before any row is read, so neither the stored nor the
  // projected account shows up.
  test.each([
    ['unknown without any word of them', {}, undefined, undefined],
    ['none when the projection saw none', {}, [], 0],
    ['none when certified', marked({ hsa: 'complete' }), undefined, 0],
    [
      'unknown when so marked',
      { ...stored, ...marked({ hsa: 'unknown' }) },
      [projected],
      undefined,
    ],
  ])('are %s', (_, facts, projection, count) => {
    const plan = coupleWithStateFacts(facts);
    expect(hsaAccountYearFactsForYear(plan, 2030, 'NJ', projection)?.length).toBe(count);
  });

  test('are unknown where nobody lives', () => {
    const plan = coupleWithStateFacts(stored);
    expect(hsaAccountYearFactsForYear(plan, 2030, undefined, [projected])).toBeUndefined();
    // A blank state is trimmed to an empty one, so it ends the lookup just as undefined does.
    expect(hsaAccountYearFactsForYear(plan, 2030, ' ', [projected])).toBeUndefined();
  });

  test('tell an asserted zero from an amount that nobody asserted', () => {
    // No projection is passed, so the result rests on the stored row alone. The stored interest of
    // 0 becomes a known 0, while the absent dividends become unknown.
    const plan = coupleWithStateFacts(stored);
    expect(hsaAccountYearFactsForYear(plan, 2030, ' nj ')).toStrictEqual([
      {
        ...evidence,
        federalHsaDeduction: known(1_200),
        interest: known(0),
        documentedOtherStateTaxed401aBasis: unknown,
        employerContributionExcludedFederally: unknown,
        employerContributionAlreadyInStateWages: unknown,
        dividends: unknown,
        realizedGains: unknown,
        unrealizedAppreciation: unknown,
        qualifiedCashWithdrawals: unknown,
        nonqualifiedCashWithdrawals: unknown,
        nonqualifiedDistributionFederalAmount: unknown,
        stateBasisBeforeYear: unknown,
      },
    ]);
  });

  test('take the modeled contribution where there is one', () => {
    const deductions = (federalHsaDeduction: number) =>
      hsaAccountYearFactsForYear(coupleWithStateFacts(stored), 2030, 'NJ', [
        { ...projected, federalHsaDeduction },
        { ...projected, accountId: 'new', federalHsaDeduction: 0, qualifiedCashWithdrawals: 0 },
      ])?.map((fact) => [fact.accountId, fact.federalHsaDeduction, fact.qualifiedCashWithdrawals]);
    // No stored row has the account `new`, so its projected row is appended after the stored ones.
    // Its zeros were stated by the projection and are therefore known.
    const appended = ['new', known(0), known(0)];
    // A projected 0 leaves the stored 1,200 in place, whereas 500 replaces it.
    expect(deductions(0)).toStrictEqual([['hsa', known(1_200), unknown], appended]);
    expect(deductions(500)).toStrictEqual([['hsa', known(500), unknown], appended]);
  });
});

describe('the New Jersey IRA pools of a year', () => {
  const account: StateIraBasisYearEvidence = {
    taxYear: 2030,
    ownerPersonId: 'ann',
    accountId: 'ira-1',
    state: 'nj',
    yearEndAccountValue: 100_000,
    distributionsDuringYear: 5_000,
    postYearContributionsThroughFilingDeadline: 1_000,
    unrecoveredStateBasis: 20_000,
    annualDistributionsComplete: true,
    provenance,
  };
  const second = { ...account, accountId: 'ira-2' };
  // Without an `accountId`, a row speaks for all of the owner's IRAs.
  const { accountId: _, ...allOfThem } = account;
  const poolsOf = (...iraBasisYearEvidence: StateIraBasisYearEvidence[]) =>
    njIraOwnerPoolsForYear(coupleWithStateFacts({ iraBasisYearEvidence }), 2030);

  test('add up the accounts of each owner', () => {
    const bens = { ...account, ownerPersonId: 'ben', exemptObligationAdjustment: 100 };
    const accounts = [
      [account, second],
      [bens, { ...bens, accountId: 'ira-3', exemptObligationAdjustment: 50 }],
    ] as const;
    // Per owner: 2 × (100,000 + 1,000) = 202,000 of value, 2 × 5,000 of distributions and 2 ×
    // 20,000 of basis.
    const pool = {
      december31IraValue: 202_000,
      allAnnualDistributions: 10_000,
      unrecoveredNjTaxedContributions: known(40_000),
      fullLiquidation: false,
      annualInputsComplete: true,
    };
    // The owners' rows are interleaved to show that grouping, not adjacency, brings them together.
    // Ann's pool must lack `exemptObligationIncome` altogether, because the strict comparison
    // would notice even an undefined key.
    expect(poolsOf(accounts[0][0], accounts[1][0], accounts[0][1], accounts[1][1])).toStrictEqual([
      { ownerPersonId: 'ann', ...pool, accounts: accounts[0] },
      { ownerPersonId: 'ben', ...pool, exemptObligationIncome: 150, accounts: accounts[1] },
    ]);
  });

  // In the first case all the amounts are there, and the false flag alone makes the pool
  // incomplete. In the others, a repeated account or a row for all accounts beside another row
  // could count the same money twice.
  test.each<[string, StateIraBasisYearEvidence[]]>([
    [
      'a figure is missing',
      [account, { ...allOfThem, accountId: 'ira-2', annualDistributionsComplete: false }],
    ],
    ['an account is told twice', [account, account]],
    ['one row is about all accounts and another about one', [account, allOfThem]],
  ])('keep the basis unknown when %s', (_, rows) => {
    expect(poolsOf(...rows)).toMatchObject([
      { unrecoveredNjTaxedContributions: unknown, annualInputsComplete: false },
    ]);
  });

  // Both amounts must be 0, since their sum is the year-end value. The 5,000 distributed stays,
  // and without it the figures would not show a liquidation.
  const emptied = { yearEndAccountValue: 0, postYearContributionsThroughFilingDeadline: 0 };
  // The owner's word outranks the figures: one true and one silent row liquidate a pool that still
  // holds 202,000. A true beside a false gives no liquidation even at a value of 0, and marks the
  // pool incomplete.
  test.each<[string, StateIraBasisYearEvidence[], boolean, boolean]>([
    ['by the figures', [{ ...account, ...emptied }], true, true],
    [
      'not by figures that are incomplete',
      [{ ...allOfThem, ...emptied, annualDistributionsComplete: false }],
      false,
      false,
    ],
    ['by the owner', [{ ...account, fullLiquidation: true }, second], true, true],
    [
      'not by contradictions',
      [
        { ...account, ...emptied, fullLiquidation: true },
        { ...second, ...emptied, fullLiquidation: false },
      ],
      false,
      false,
    ],
  ])('are liquidated %s', (_, rows, fullLiquidation, annualInputsComplete) => {
    expect(poolsOf(...rows)).toMatchObject([{ fullLiquidation, annualInputsComplete }]);
  });

  test('hand a negative adjustment on', () => {
    const rows = [100, -10].map((exemptObligationAdjustment, index) => ({
      ...account,
      accountId: `ira-${index}`,
      exemptObligationAdjustment,
    }));
    // A plain sum would give 90 and hide the negative entry.
    expect(poolsOf(...rows)?.[0]?.exemptObligationIncome).toBe(-10);
  });

  test('are none only when certified, and count even if there may be more', () => {
    const poolsWith = (facts: object) => njIraOwnerPoolsForYear(coupleWithStateFacts(facts), 2030);
    expect(poolsWith({})).toBeUndefined();
    expect(poolsWith(marked({ iraBasis: 'complete' }))).toStrictEqual([]);
    // The mark is consulted only when no row is found, so it cannot suppress a stored account.
    expect(
      poolsWith({ iraBasisYearEvidence: [account], ...marked({ iraBasis: 'unknown' }) }),
    ).toHaveLength(1);
  });
});
