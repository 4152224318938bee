/*
 * Checks the facts that state taxes need about pension payments and about the other distributions
 * of a year. The first part changes one private pension payment through `factOf` and looks at its
 * cause, its eligibility and whether it counts as early. The second runs a year's events through
 * `factsOf` against stored evidence, to show which side wins, how age is expressed and what
 * happens to repeated ids.
 */
import { describe, expect, test } from 'vitest';
import type { PensionStateEligibility } from '../model/pensionStateEligibility.ts';
import type { RetirementDistributionEvidence } from '../model/stateTaxFacts.ts';
import {
  characterizePensionDistribution,
  type PensionPayment,
  type RetirementDistributionEvent,
  retirementDistributionFactsForYear,
} from './retirementDistributionFacts.ts';
import { coupleWithStateFacts, provenance } from './testing/coupleWithStateFacts.ts';

describe('a pension payment', () => {
  // The payee, born on 1970-07-01, is exactly 59 and a half on January 1, 2030. One day later in
  // the date of birth is enough to change the early-distribution result.
  const payment: PensionPayment = {
    account: { id: 'pension' },
    sourceOwnerPersonId: 'ann',
    payeePersonId: 'ann',
    federallyIncludedAmount: 24_000,
    recipientAgeYears: 60,
    taxYear: 2030,
    payeeDateOfBirth: '1970-07-01',
    paymentsBeganYear: 2028,
  };
  // `changes` is spread last, so it can replace any field of the payment, including the account.
  const factOf = (account: Partial<PensionPayment['account']>, changes: object = {}) =>
    characterizePensionDistribution({
      ...payment,
      account: { id: 'pension', ...account },
      ...changes,
    }).fact;

  test('is private, ordinary and of a known age unless something else is said', () => {
    const paid = {
      accountId: 'pension',
      ownerPersonId: 'ann',
      sourceOwnerPersonId: 'ann',
      federallyIncludedAmount: 24_000,
      recipientAgeYears: 60,
    };
    expect(characterizePensionDistribution(payment)).toStrictEqual({
      ...paid,
      source: 'private',
      fact: {
        ...paid,
        sourceKind: 'ordinaryPrivatePension',
        recipientAgeKnown: true,
        cause: 'ordinary',
        // 59 and a half on January 1.
        earlyDistributionDisqualifier: 'false',
        minimumAgeAtDistributionYears: 59.5,
      },
    });
  });

  // The states' wording differs in type: the contributory status becomes a boolean, and the
  // boolean for reciprocity becomes the string 'false'. An unknown status leaves the boolean out,
  // so that it cannot be read as false.
  test('carries its eligibility, with two facts in the words of the states', () => {
    expect(
      factOf({
        stateEligibility: { contributoryStatus: 'noncontributory', reciprocitySatisfied: false },
      }),
    ).toMatchObject({
      contributoryStatus: 'noncontributory',
      publicPlanContributory: false,
      reciprocitySatisfied: 'false',
    });
    const unknown = factOf({ stateEligibility: { contributoryStatus: 'unknown' } });
    expect(unknown).not.toHaveProperty('publicPlanContributory');
    expect(unknown).not.toHaveProperty('reciprocitySatisfied');
  });

  // The three rows show the precedence. A payee other than the source owner implies death, a
  // stated reason beats that, and `causeOverride` beats the stated reason.
  test.each<[string, PensionStateEligibility, object, string]>([
    ['to a survivor', {}, { payeePersonId: 'ben' }, 'death'],
    [
      'with a stated reason',
      { distributionReason: 'disability' },
      { payeePersonId: 'ben' },
      'disability',
    ],
    [
      'with a known cause',
      { distributionReason: 'disability' },
      { causeOverride: 'ordinary' },
      'ordinary',
    ],
  ])('%s', (_, stateEligibility, changes, cause) => {
    expect(factOf({ stateEligibility }, changes).cause).toBe(cause);
  });

  // Being too young on January 1 gives 'unknown' rather than 'true', since the payee may pass the
  // age later in the year. Military pay is not early even for someone born in 1990. A stated
  // disqualifier beats both rules: 'true' holds for a military payee born in 1950, and 'false' for
  // a private one born in 1990.
  test.each<[string, Partial<PensionPayment['account']>, string, string]>([
    ['a month too young', {}, '1970-07-02', 'unknown'],
    ['of the military', { source: 'militaryRetirement' }, '1990-01-01', 'false'],
    [
      'that is known to be early',
      { source: 'militaryRetirement', stateEligibility: { earlyDistributionDisqualifier: 'true' } },
      '1950-01-01',
      'true',
    ],
    [
      'that is known not to be',
      { stateEligibility: { earlyDistributionDisqualifier: 'false' } },
      '1990-01-01',
      'false',
    ],
  ])('%s', (_, account, payeeDateOfBirth, disqualifier) => {
    expect(factOf(account, { payeeDateOfBirth }).earlyDistributionDisqualifier).toBe(disqualifier);
  });

  // The payment carries 2028 in both cases; only the source decides whether the fact shows it.
  test('says when it began only if the military pays it', () => {
    expect(factOf({ source: 'militaryRetirement' }).paymentsBeganYear).toBe(2028);
    expect(factOf({ source: 'public' })).not.toHaveProperty('paymentsBeganYear');
  });
});

describe('the distributions of a year', () => {
  const event: RetirementDistributionEvent = {
    eventId: 'forced:2030:ira',
    accountId: 'ira',
    sourceOwnerPersonId: 'ann',
    recipientPersonId: 'ann',
    source: 'ira',
    federallyIncludedAmount: 12_000,
  };
  // Copies the event's identity so that the two match, but differs in amount, 11,000 against
  // 12,000, to show which one is kept.
  const evidence: RetirementDistributionEvidence = {
    ...event,
    taxYear: 2030,
    federallyIncludedAmount: 11_000,
    distributionDate: '2030-06-30',
    eligibility: { distributionReason: 'disability', recipientDisabled: true },
    provenance,
  };
  const factsOf = (events: RetirementDistributionEvent[], rows = [evidence]) =>
    retirementDistributionFactsForYear(
      coupleWithStateFacts({ retirementDistributionEvidence: rows }),
      2030,
      events,
    );

  // The stored row belongs to another account and is ignored. Without a distribution date only a
  // lower bound for the age is given: 70 on January 1, although the recipient reaches 71 during
  // 2030.
  test('are unexplained where nothing is stored', () => {
    expect(factsOf([event], [{ ...evidence, accountId: 'other' }])).toStrictEqual([
      {
        ...event,
        ownerPersonId: 'ann',
        sourceKind: 'ira',
        recipientAgeYears: 71,
        recipientAgeKnown: true,
        minimumAgeAtDistributionYears: 70,
        cause: 'unknown',
        earlyDistributionDisqualifier: 'false',
      },
    ]);
  });

  // Eligibility is merged field by field: the event's 'ordinary' beats the stored 'disability',
  // while `recipientDisabled` still comes from the store. The stored date gives an age of 70 years
  // and 5 full months, written as 70.5 - 1/12, and this replaces the minimum age.
  test('take what is stored about them, and keep what the projection says', () => {
    const [fact] = factsOf([{ ...event, eligibility: { distributionReason: 'ordinary' } }]);
    expect(fact).toMatchObject({
      federallyIncludedAmount: 12_000,
      distributionDate: '2030-06-30',
      ageAtDistributionYears: 70.5 - 1 / 12,
      cause: 'ordinary',
      recipientDisabled: true,
      provenance,
    });
    expect(fact).not.toHaveProperty('minimumAgeAtDistributionYears');
  });

  // An age of 0 means nothing by itself here; `recipientAgeKnown` has to be read first. The reason
  // stored for Ann's distribution, 'disability', does not become the cause of this one.
  test('to somebody outside the household are paid on death, at an unknown age', () => {
    const [fact] = factsOf([{ ...event, recipientPersonId: 'cat' }]);
    expect(fact).toMatchObject({
      recipientAgeYears: 0,
      recipientAgeKnown: false,
      cause: 'death',
      earlyDistributionDisqualifier: 'unknown',
    });
    expect(fact).not.toHaveProperty('minimumAgeAtDistributionYears');
  });

  // The first and third events share an id. The result keeps the first one's position but the
  // third one's amount, 5, and 'other' stays second with 12,000.
  test('of one id count once, in the place of the first and as the last says', () => {
    const other = { ...event, eventId: 'other' };
    const facts = factsOf([event, other, { ...event, federallyIncludedAmount: 5 }]);
    expect(facts.map((fact) => [fact.eventId, fact.federallyIncludedAmount])).toStrictEqual([
      [event.eventId, 5],
      ['other', 12_000],
    ]);
  });
});
