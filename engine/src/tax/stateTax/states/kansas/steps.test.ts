/*
 * Checks how Kansas treats pensions and credited charitable gifts. The first table runs whole
 * distributions through the state's record and compares the relief, followed by any warning codes.
 * The second builds the plan warning directly, to pin its wording and its list of missing facts.
 * The third covers the three states of the credit answer: yes, no and unknown.
 */
import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { charitableGift } from '../../testing/charitableGift.ts';
import { recordOf, reliefAndWarnings, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';
import { kansasCreditedGift, kansasPlanCodeWarning } from './steps.ts';

/**
 * A refusal shows up as zero relief plus the warning code; a plain [0] means that the pension is
 * known not to qualify.
 */
const unproven = [0, 'ks-plan-code-unknown'];

// K.S.A. 79-32,117(c).
test.each<[Partial<RetirementDistributionFact>, (number | string)[]]>([
  [{ sourceKind: 'stateLocalPublic', planSystemCode: 'KPERS' }, [9_000]],
  [{ sourceKind: 'stateLocalPublic', planSystemCode: 'CALPERS' }, [0]],
  [{ sourceKind: 'stateLocalPublic' }, unproven],
  [{ sourceKind: 'militaryRetirement' }, [9_000]],
  [{ sourceKind: 'militarySurvivor' }, unproven],
  [{ sourceKind: 'railroadTier2' }, [9_000]],
  [{ sourceKind: 'ordinaryPrivatePension' }, [0]],
  [{ sourceKind: 'employerPlan', planSystemCode: 'KS-WASHBURN-403B' }, [9_000]],
  [{ sourceKind: 'employerPlan', planSystemCode: 'KPERS' }, [0]],
  [{ sourceKind: 'employerPlan', qualifiedPlanType: '401k' }, [0]],
  [{ sourceKind: 'employerPlan', qualifiedPlanType: '403b' }, unproven],
  [{ sourceKind: 'employerPlan', federallyIncludedAmount: 0 }, [0]],
  [{ sourceKind: 'unknownPublic', planSystemCode: 'KPERS', federallyIncludedAmount: 0 }, unproven],
])('Kansas exempts the pensions of named systems: %o', (facts, expected) => {
  // The facts come last so that a case can override the 9,000. Two cases set it to 0: an employer
  // plan then needs no warning, while a public pension of unknown source still gets one.
  const row = distribution({ federallyIncludedAmount: 9_000, ...facts });
  expect(retirementRelief(recordOf('KS'), [row])).toStrictEqual(expected);
});

// Having a plan code shortens the list for an unknown source but does not empty it, since the
// source itself is still open.
test.each<[Partial<RetirementDistributionFact>, string, readonly string[]]>([
  [{ sourceKind: 'unknownPublic' }, 'unknown source', ['sourceKind', 'planSystemCode']],
  [{ sourceKind: 'unknownPublic', planSystemCode: 'KPERS' }, 'unknown source', ['sourceKind']],
  [{ sourceKind: 'employerPlan', qualifiedPlanType: '403b' }, 'a 403(b)', ['planSystemCode']],
  [{ sourceKind: 'employerPlan' }, 'an employer plan', ['planSystemCode', 'qualifiedPlanType']],
  [{ sourceKind: 'stateLocalPublic' }, 'without a statutory', ['planSystemCode']],
])('what is missing for %o', (facts, words, missingFacts) => {
  const warning = kansasPlanCodeWarning(distribution(facts));
  expect(warning.message).toContain(words);
  // Strict equality also fixes the order of the missing facts, with sourceKind ahead of
  // planSystemCode.
  expect(warning.missingFacts).toStrictEqual(missingFacts);
});

test.each([
  ['a gift that earned a credit', true, [-5_000]],
  ['none that earned none', false, [0]],
  ['none of which nobody knows', undefined, [0, 'ks-qcd-charitable-credit-unknown']],
])('Kansas adds back %s', (_, isCredited, expected) => {
  // An undefined answer leaves the key out altogether, while false is still passed on, because the
  // test is against undefined and not for truth.
  const gift = charitableGift({
    ...(isCredited !== undefined && { kansasCoveredCharitableCreditClaimed: isCredited }),
  });
  // An addition to income reads as negative relief, so adding back a gift of 5,000 gives -5,000.
  expect(reliefAndWarnings(kansasCreditedGift(gift))).toStrictEqual(expected);
});
