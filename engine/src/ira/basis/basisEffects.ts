import type { UsdCents } from '../../model/fieldKinds.ts';
import type { AnnualIraCalculationScope } from './basisLineAllocation.ts';

/** How much of an IRA movement a replay of the year found to be untaxed. */
export interface BasisEffect {
  readonly taxYear: number;
  readonly ownerPersonId: string;
  readonly calculationScope: AnnualIraCalculationScope;
  readonly actionId: string;
  readonly allocationId: string;
  readonly sourceAccountId: string;
  readonly grossAmount: UsdCents;
  readonly basisReturnAmount: UsdCents;
  readonly ordinaryIncomeAmount: UsdCents;
}
