import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';

// D.C. Code § 47-1803.02(a)(2)(N)(ii).
test.each<[Partial<RetirementDistributionFact>, (number | string)[]]>([
  [{ survivorIssuer: 'federal' }, [10_000]],
  [{ survivorIssuer: 'dc', recipientAgeYears: 61 }, [0]],
  [{ survivorIssuer: 'other' }, [0]],
  [{}, [0, 'dc-survivor-issuer-unknown']],
  [{ sourceKind: 'militarySurvivor' }, [10_000]],
  [{ sourceKind: 'militaryRetirement' }, [0]],
  [{ sourceKind: 'ira', recipientAgeKnown: false }, [0, 'dc-survivor-age-unknown']],
])('the District exempts a survivor’s annuity: %o', (facts, expected) => {
  const annuity = distribution({
    sourceKind: 'governmentSurvivor',
    federallyIncludedAmount: 10_000,
    recipientAgeYears: 62,
    ...facts,
  });
  expect(retirementRelief(recordOf('DC'), [annuity])).toStrictEqual(expected);
});
