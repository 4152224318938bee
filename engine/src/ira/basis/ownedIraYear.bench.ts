import { classifyOwnedNonRothIraAnnualWithdrawals } from './ownedIraYear.ts';
import { ownedIraYearInput } from './testing/ownedIraYearInput.ts';

let openingBasisAmount = 0;

/** Changes the basis with every call, so that no id comes from the cache. */
const classify = () => {
  openingBasisAmount = (openingBasisAmount + 1) % 10_000_000;
  return classifyOwnedNonRothIraAnnualWithdrawals(
    ownedIraYearInput({
      balances: { ira: 40_000_000, sep: 10_000_000 },
      facts: { openingBasisAmount },
      line7: [{ grossAmount: 1_500_001 }, { grossAmount: 700_000, sourceAccountId: 'sep' }],
      line8: [{ grossAmount: 2_000_000 }],
    }),
  );
};

export const benches = {
  "an owner's IRA year with three payments": classify,
};
