import type { IncomeStream } from '#engine/model/plan.ts';
import { newId } from '../newId.ts';

export const INCOME_LABEL = {
  wages: 'Wages',
  socialSecurity: 'Social Security',
  recurring: 'Recurring income',
  oneTime: 'One-time income',
} as const satisfies Record<IncomeStream['type'], string>;

export function makeIncome(
  type: IncomeStream['type'],
  personId: string,
  startYear: number,
): IncomeStream {
  const id = newId();
  switch (type) {
    case 'wages':
      return { type, id, personId, annualGross: 0, endAge: null, realGrowthPct: 0 };
    case 'socialSecurity':
      return {
        type,
        id,
        personId,
        piaMonthly: 0,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      };
    case 'recurring':
      return {
        type,
        id,
        label: 'Rental income',
        annualAmount: 0,
        startYear: null,
        endYear: null,
        inflationAdjusted: true,
        taxTreatment: 'ordinary',
      };
    case 'oneTime':
      return {
        type,
        id,
        label: 'Inheritance',
        year: startYear + 1,
        amount: 0,
        inflationAdjusted: true,
        taxTreatment: 'none',
      };
  }
}
