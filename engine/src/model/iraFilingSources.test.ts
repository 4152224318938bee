/*
 * Checks the rules that hold one filing record together: real dates, the contribution window, the
 * reviewed accounts, the exact total and distinct identifiers. A valid record is built afresh for
 * each case, changed in place and parsed, and the whole ordered list of refusals is compared. A
 * last test pins the order in which identifiers are claimed, which explains which of two equal
 * identifiers is refused, and the form of the record's key.
 */
import { describe, expect, it } from 'vitest';
import {
  ownedNonRothIraAnnualFilingSourceKey,
  persistedPlanOwnedNonRothIraAnnualFilingSourceRecordSchema,
  planOwnedNonRothIraAnnualFilingSourceIdentifierClaims,
} from './iraFilingSources.ts';

/** Ann's filed return of 2024, with a contribution for that year made on the deadline. */
function filingSource() {
  // The finalized date, the completed-through date, the deadline and the contribution all fall on
  // 2025-04-15, the last or first day that their rules accept, so moving one by a day is enough to
  // break a rule. The source identifiers all differ, since two equal ones would be refused.
  return {
    predicate: 'completePlanOwnedNonRothIraAnnualFilingSourceRecord',
    planId: 'plan "A"',
    ownerPersonId: 'ann',
    taxYear: 2024,
    evidenceScope: 'realWorldTaxRecordNotProjection',
    sourceRecordId: 'record',
    sourceEvidenceId: 'evidence',
    authority: {
      acquisition: 'manual',
      recordKind: 'filedForm8606',
      sourceId: 'form',
      finalizedDate: '2025-04-15',
    },
    reviewedSourceAccountIds: ['ira', 'sep'],
    openingBasis: {
      asOfDate: '2024-01-01',
      openingBasisAmount: 600_000,
      sourceEvidenceId: 'basis',
    },
    rolloverFacts: {
      inventoryStatus: 'completeIncludingExplicitEmpty',
      outstandingRolloverAmount: 0,
      rolloverRepaymentAdjustmentAmount: 0,
      sourceEvidenceId: 'rollovers',
    },
    nondeductibleContributionFacts: {
      inYearInventoryStatus: 'completeExplicitEmpty',
      inYearContributions: [] as unknown[],
      postYearWindowStatus: 'completeThroughOrdinaryDeadline',
      completedThroughDate: '2025-04-15',
      deadlineAuthority: {
        authoritySourceId: 'deadline',
        designatedTaxYear: 2024,
        deadlineStatus: 'authoritativeFederalDeadlineEstablished',
        deadlineKind: 'ordinaryFederalFilingDeadlineExcludingDisasterRelief',
        calendarAdjustmentStatus: 'weekendAndDistrictOfColumbiaHolidayAdjustmentApplied',
        disasterReliefContributionStatus: 'noPostOrdinaryDeadlineContributionClaimed',
        deadlineDate: '2025-04-15',
      },
      contributions: [contribution('1')],
    },
  };
}

/**
 * `number` keeps both identifiers distinct. The valid record already uses '1', so added
 * contributions take '2' and '3' to avoid a collision that would add refusals of its own. The
 * amount is in cents: 700,000 is $7,000.
 */
function contribution(number: string) {
  return {
    sourceRecordId: `contribution ${number}`,
    sourceEvidenceId: `slip ${number}`,
    sourceAccountId: 'ira',
    designatedTaxYear: 2024,
    contributionDate: '2025-04-15',
    nondeductibleContributionAmount: 700_000,
  };
}

/**
 * Inferred from the literal, so fields are plain strings and numbers rather than the schema's
 * exact literals. That lets a case assign values that the schema must refuse.
 */
type Source = ReturnType<typeof filingSource>;

/**
 * `change` mutates its argument, which is harmless because the record is new on each call. Issues
 * keep the order in which the schema reports them, and an accepted record gives an empty list.
 */
function refusals(change: (source: Source) => void): [path: string, message: string][] {
  const source = filingSource();
  change(source);
  const { error } = persistedPlanOwnedNonRothIraAnnualFilingSourceRecordSchema.safeParse(source);
  return (error?.issues ?? []).map(({ path, message }) => [path.join('.'), message]);
}

const FACTS = 'nondeductibleContributionFacts';
const DEADLINE_DATE = `${FACTS}.deadlineAuthority.deadlineDate`;
const NO_SUCH_DAY = 'expected a real canonical civil date';
const WRONG_DEADLINE =
  'ordinary contribution deadline must exact-match the supported federal calendar';
const INCOMPLETE = 'contribution inventory must be complete through the authoritative deadline';
const TOO_EARLY = 'source record cannot be finalized before the contribution window closes';
const OUTSIDE_WINDOW = 'post-year contribution must occur after December 31 through the deadline';

describe('a filing source', () => {
  it('that agrees with itself is accepted as it is', () => {
    const source = filingSource();
    expect(persistedPlanOwnedNonRothIraAnnualFilingSourceRecordSchema.parse(source)).toEqual(
      source,
    );
  });

  // Each case lists every refusal it causes, so a change that breaks a further rule, or reports in
  // another order, fails the test.
  it.each<[what: string, change: (source: Source) => void, refused: [string, string][]]>([
    [
      'finalized the day before the deadline',
      ({ authority }) => {
        authority.finalizedDate = '2025-04-14';
      },
      [['authority.finalizedDate', TOO_EARLY]],
    ],
    [
      'whose days do not exist, which are compared all the same',
      ({ authority, nondeductibleContributionFacts: facts }) => {
        // The schema takes dates as plain strings, so the malformed ones still reach the rules of
        // the whole record. Read as text, '2025-02-30' and '2025-04-1' both sort before
        // '2025-04-31', which matches the incomplete and too-early refusals. The contribution of
        // 2025-04-15 still sorts before that deadline and is not refused.
        authority.finalizedDate = '2025-04-1';
        facts.completedThroughDate = '2025-02-30';
        facts.deadlineAuthority.deadlineDate = '2025-04-31';
      },
      [
        ['authority.finalizedDate', NO_SUCH_DAY],
        [`${FACTS}.completedThroughDate`, NO_SUCH_DAY],
        [DEADLINE_DATE, NO_SUCH_DAY],
        [DEADLINE_DATE, WRONG_DEADLINE],
        [`${FACTS}.completedThroughDate`, INCOMPLETE],
        ['authority.finalizedDate', TOO_EARLY],
      ],
    ],
    [
      'that reviewed no account',
      (source) => {
        // The contribution names the account `ira`, which no longer belongs to the pool once it is
        // emptied, hence the second refusal.
        source.reviewedSourceAccountIds = [];
      },
      [
        ['reviewedSourceAccountIds', 'reviewed IRA account pool must not be empty'],
        [
          `${FACTS}.contributions.0.sourceAccountId`,
          'post-year contribution account must belong to the reviewed IRA pool',
        ],
      ],
    ],
    [
      'that reviewed an account twice',
      (source) => {
        // The repetition at index 2 is refused, not the first `ira` at index 0.
        source.reviewedSourceAccountIds = ['ira', 'sep', 'ira'];
      },
      [['reviewedSourceAccountIds.2', 'duplicate reviewed IRA account id "ira"']],
    ],
    [
      'of another year than its parts',
      (source) => {
        // The other parts still speak of 2024: the opening date is 2024-01-01 instead of
        // 2023-01-01, and the deadline lies a year too late. The contribution's date is not
        // refused, as it falls after 2023 and not beyond the stated deadline.
        source.taxYear = 2023;
      },
      [
        ['openingBasis.asOfDate', 'opening basis must be evidenced on January 1 of the tax year'],
        [
          `${FACTS}.deadlineAuthority.designatedTaxYear`,
          'contribution deadline must designate the source record tax year',
        ],
        [DEADLINE_DATE, WRONG_DEADLINE],
        [
          `${FACTS}.contributions.0.designatedTaxYear`,
          'post-year contribution must designate the source record tax year',
        ],
      ],
    ],
    [
      'with a contribution on the last day of the year',
      ({ nondeductibleContributionFacts: { contributions } }) => {
        // The window opens on January 1 after the tax year, so December 31 itself is outside.
        contributions.push({ ...contribution('2'), contributionDate: '2024-12-31' });
      },
      [[`${FACTS}.contributions.1.contributionDate`, OUTSIDE_WINDOW]],
    ],
    [
      'with a contribution after the deadline',
      ({ nondeductibleContributionFacts: { contributions } }) => {
        // One day past the deadline; the valid record's own contribution shows that the deadline
        // day itself still counts.
        contributions.push({ ...contribution('2'), contributionDate: '2025-04-16' });
      },
      [[`${FACTS}.contributions.1.contributionDate`, OUTSIDE_WINDOW]],
    ],
    [
      'whose contributions pass the largest exact sum by a cent',
      ({ nondeductibleContributionFacts: { contributions } }) => {
        // The first two contributions add up to exactly `Number.MAX_SAFE_INTEGER`, and the third
        // adds the one cent too many. The refusal is placed on the list, because no single amount
        // is at fault.
        const rest = Number.MAX_SAFE_INTEGER - 700_000;
        contributions.push({ ...contribution('2'), nondeductibleContributionAmount: rest });
        contributions.push({ ...contribution('3'), nondeductibleContributionAmount: 1 });
      },
      [[`${FACTS}.contributions`, 'post-year contribution total exceeds exact safe-integer cents']],
    ],
    [
      'that names several things alike: each but the first is refused',
      (source) => {
        // The identifier claimed later is refused, and the message names the first claimant. So
        // `slip 1` is refused at the contribution, although the change was made in
        // `rolloverFacts`, and both copies of `record` point to `sourceRecordId`.
        source.sourceEvidenceId = 'record';
        source.rolloverFacts.sourceEvidenceId = 'slip 1';
        source.nondeductibleContributionFacts.deadlineAuthority.authoritySourceId = 'record';
      },
      [
        ['sourceEvidenceId', 'source identifier collides with sourceRecordId'],
        [
          `${FACTS}.deadlineAuthority.authoritySourceId`,
          'source identifier collides with sourceRecordId',
        ],
        [
          `${FACTS}.contributions.0.sourceEvidenceId`,
          'source identifier collides with rolloverFacts.sourceEvidenceId',
        ],
      ],
    ],
    [
      'with an amount of negative zero',
      ({ rolloverFacts }) => {
        // Negative zero equals 0 under `===`, so the literal alone lets it pass. The `Object.is`
        // check behind it refuses it with a message of its own.
        rolloverFacts.outstandingRolloverAmount = -0;
      },
      [['rolloverFacts.outstandingRolloverAmount', 'expected canonical literal zero']],
    ],
    [
      'with an open rollover',
      ({ rolloverFacts }) => {
        // Here the literal itself fails, so the message is the one from zod.
        rolloverFacts.outstandingRolloverAmount = 1;
      },
      [['rolloverFacts.outstandingRolloverAmount', 'Invalid input: expected 0']],
    ],
    [
      'with a nondeductible contribution within the year',
      ({ nondeductibleContributionFacts: facts }) => {
        // The schema wants an empty tuple, so even a well-formed contribution is one element too
        // many. Only the start of zod's message is matched, which leaves the rest of its wording
        // free.
        facts.inYearContributions = [contribution('2')];
      },
      [[`${FACTS}.inYearContributions`, expect.stringMatching(/^Too big: expected array/)]],
    ],
  ])('%s', (_, change, refused) => {
    expect(refusals(change)).toEqual(refused);
  });
});

it('claims each id at its place, and is keyed by plan, owner and year', () => {
  const source = persistedPlanOwnedNonRothIraAnnualFilingSourceRecordSchema.parse(filingSource());
  // Account ids are not among the claims, so `ira` can stand both in the reviewed pool and on a
  // contribution without a collision.
  const claims = planOwnedNonRothIraAnnualFilingSourceIdentifierClaims(source);
  expect(claims.map(({ value, path }) => `${value}: ${path.join('.')}`)).toEqual([
    'record: sourceRecordId',
    'evidence: sourceEvidenceId',
    'form: authority.sourceId',
    'basis: openingBasis.sourceEvidenceId',
    'rollovers: rolloverFacts.sourceEvidenceId',
    `deadline: ${FACTS}.deadlineAuthority.authoritySourceId`,
    `contribution 1: ${FACTS}.contributions.0.sourceRecordId`,
    `slip 1: ${FACTS}.contributions.0.sourceEvidenceId`,
  ]);
  // The key is the text of a JSON array. Quotes inside the plan id are escaped, so an id that
  // contains them cannot blur where one part ends and the next begins.
  expect(ownedNonRothIraAnnualFilingSourceKey(source)).toBe('["plan \\"A\\"","ann",2024]');
});
