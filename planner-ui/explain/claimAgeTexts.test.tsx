import { expect, test } from 'vitest';
import { alreadyClaimedText, claimAgeSearchRefusal } from './claimAgeTexts.ts';

const alreadyClaimed = [
  { personId: 'ann', claimAge: { years: 66, months: 1 } },
  { personId: 'ben', claimAge: { years: 62, months: 0 } },
];
const nameOf = (id: string) => (id === 'ann' ? 'Ann' : 'Ben');
const refusalOf = (search: Partial<Parameters<typeof claimAgeSearchRefusal>[0]>) =>
  claimAgeSearchRefusal(
    { outcome: 'searched', unpricedAca: [], alreadyClaimed: [], ...search },
    nameOf,
    2026,
  );

test('says why no other claim age was tried', () => {
  expect(refusalOf({})).toBeNull();
  expect(refusalOf({ outcome: 'already-claimed', alreadyClaimed })).toBe(
    'Social Security claim age not searched: Ann claimed at 66 and 1 month and Ben claimed at 62, before the plan starts in 2026, so there is no claim age left to move. Withdrawing a claim or suspending a benefit is not looked at.',
  );
  expect(refusalOf({ outcome: 'no-age-left' })).toMatch(/keeps your current claim ages\.$/);
  expect(refusalOf({ outcome: 'no-age-left', alreadyClaimed })).toMatch(
    /claim ages\. Ann claimed at .* and Ben claimed at 62, which stays as it is\.$/,
  );
  const unpricedAca = [{ year: 2028, reasons: ['tax-year-parameters-unsupported'] }];
  expect(refusalOf({ outcome: 'aca-unpriced', unpricedAca })).toMatch(
    /^Social Security claim age not searched\. Your plan's premium tax credit can't be priced in 2028 \(the credit's figures are not published yet\)\. All of .* The recommendation keeps your current claim ages\.$/,
  );
});

test('speaks to whoever has no name yet', () => {
  expect(alreadyClaimedText(alreadyClaimed.slice(1), () => 'Me')).toBe('You claimed at 62');
});
