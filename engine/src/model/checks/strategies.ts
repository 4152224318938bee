import { publishedBracketRatesPct } from '../../params/bracketRates.ts';
import { packForYear } from '../../params/packForYear.ts';
import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';

/**
 * Checks conversions that fill a year's income up to a target: their window, and whether the target
 * exists in the law of the window's first year.
 */
export function checkRothConversionFillToTarget({ strategies }: Plan, addIssue: AddIssue): void {
  const conversion = strategies.rothConversion;
  if (conversion.mode !== 'fillToTarget') return;
  const { startYear, endYear } = conversion;
  const refuse = (member: string, message: string) => {
    addIssue(['strategies', 'rothConversion', member], message);
  };
  if (endYear < startYear) {
    refuse('endYear', 'a conversion window must end in or after the year it starts');
  }
  // `NaN` fails every test below, so a missing value is refused. The target `acaCliff` needs none
  // and is not tested.
  const targetValue = conversion.targetValue ?? Number.NaN;
  switch (conversion.target) {
    case 'topOfBracket': {
      const rates = publishedBracketRatesPct(startYear).slice(0, -1);
      if (rates.includes(targetValue)) return;
      const message = `a bracket target must be one of the published rates below the top bracket (${rates.join(', ')})`;
      refuse('targetValue', message);
      return;
    }
    case 'irmaaTier': {
      const tiers = publishedIrmaaTierCount(startYear);
      if (Number.isInteger(targetValue) && targetValue >= 1 && targetValue <= tiers) return;
      refuse('targetValue', `an IRMAA tier target must be a whole number from 1 to ${tiers}`);
      return;
    }
    case 'fixedMagi':
      if (!(targetValue > 0)) refuse('targetValue', 'a fixed MAGI target must be above 0');
  }
}

export function publishedIrmaaTierCount(year: number): number {
  return packForYear(year).pack.medicare.irmaaTiers.length;
}
