import type { PackFilingStatus, ParameterPack, PerStatus } from '../../params/lawPack.ts';
import type { BracketSegment, OptimizerYear } from '../types/input.ts';

// What the conversion model reads of a year's law.

/** The year's standard deduction with what age adds to it, but without the senior deduction. */
export function pack65Deduction({
  pack,
  filingStatus,
  peopleAged65Plus,
}: Pick<OptimizerYear, 'pack' | 'filingStatus' | 'peopleAged65Plus'>): number {
  const { standardDeduction, age65Addition } = pack.federalTax;
  return standardDeduction[filingStatus] + age65Addition[filingStatus] * peopleAged65Plus;
}

/** The federal brackets, lowest first. */
export function bracketSegments(
  { federalTax }: ParameterPack,
  filingStatus: PackFilingStatus,
): BracketSegment[] {
  return segmentsOf(federalTax.brackets[filingStatus]);
}

export function segmentsOf(
  brackets: readonly { readonly lowerBound: number; readonly ratePct: number }[],
): BracketSegment[] {
  return brackets.map(({ lowerBound, ratePct }, index) => {
    const next = brackets[index + 1];
    return { width: next ? next.lowerBound - lowerBound : null, rate: ratePct / 100 };
  });
}

/** The amount per person and year by which a Medicare tier costs more than the tier below it. */
export interface IrmaaIncrement {
  readonly threshold: PerStatus<number>;
  readonly surcharge: number;
}

export function irmaaIncrements({ medicare }: ParameterPack): IrmaaIncrement[] {
  const { partBStandardMonthly, irmaaTiers } = medicare;
  let below = partBStandardMonthly;
  return irmaaTiers.map(({ magiOver, partBTotalMonthly, partDSurchargeMonthly }) => {
    const monthly = partBTotalMonthly + (partDSurchargeMonthly ?? 0);
    const surcharge = Math.max(0, monthly - below) * 12;
    below = monthly;
    return { threshold: magiOver, surcharge };
  });
}
