import type { Account } from '../../../model/accounts.ts';
import type { Property } from '../../../model/propertyAndDebt.ts';
import type { ParameterPack } from '../../../params/lawPack.ts';
import { hecmPrincipalLimitFactorPct } from '../../../params/lookups.ts';
import type { PassState } from '../passState.ts';
import { hudValidatedOpening } from './hecmHudOpening.ts';
import type { HecmLine } from './hecmLine.ts';

export interface HecmOpeningYear extends Pick<PassState, 'propertyValues' | 'hecmStates'> {
  readonly accounts: readonly Account[];
  readonly year: number;
  readonly startYear: number;
  /**
   * The age that the youngest living person of the household attains this year. Null if nobody is
   * left to open a line.
   */
  readonly youngestAge: number | null;
  readonly pack: ParameterPack;
}

export interface HecmOpening {
  readonly propertyAccountId: string;
  readonly state: HecmLine;
  /**
   * What the lender pays out on the day of closing, unless the plan's balances include it already.
   */
  readonly borrowerAdvanceCashReceipt: number;
}

export interface HecmOpenings {
  readonly rows: readonly HecmOpening[];
  /** Warnings about lines of credit that are opened all the same. */
  readonly warnings: readonly string[];
  /** Why a line of credit is not opened. */
  readonly refusals: readonly string[];
}

const MINIMUM_AGE = 62;
const TOO_YOUNG =
  'A HECM line of credit was modeled before the youngest borrower turns 62 (real HECMs require age 62+).';

/**
 * Opens the year's reverse mortgages: from HUD's figures if the plan asks for these, otherwise from
 * a lender's quote or the table of principal limits by age.
 */
export function hecmLineOpeningsWithHudValidation(opening: HecmOpeningYear): HecmOpenings {
  const { year, startYear, youngestAge, hecmStates } = opening;
  const rows: HecmOpening[] = [];
  const refusals: string[] = [];
  if (youngestAge === null) return { rows, warnings: [], refusals };
  for (const property of opening.accounts) {
    if (property.type !== 'property' || property.hecm === undefined) continue;
    const { id: propertyAccountId, hecm } = property;
    const opensNow = year === Math.max(hecm.openYear, startYear);
    // A home that was sold secures nothing.
    const value = opening.propertyValues.get(propertyAccountId) ?? 0;
    if (!opensNow || value <= 0 || hecmStates.has(propertyAccountId)) continue;
    if (hecm.calculationMode !== 'hudValidated') {
      const state = quotedLine(hecm, value, youngestAge, opening.pack);
      rows.push({ propertyAccountId, state, borrowerAdvanceCashReceipt: 0 });
      continue;
    }
    const validated = hudValidatedOpening(hecm, startYear);
    if (validated.status === 'opened') rows.push({ propertyAccountId, ...validated.line });
    else {
      refusals.push(
        `HECM HUD-validated opening for ${propertyAccountId} refused: ${validated.reason}`,
      );
    }
  }
  const isTooEarly = rows.length > 0 && youngestAge < MINIMUM_AGE;
  return { rows, warnings: isTooEarly ? [TOO_YOUNG] : [], refusals };
}

function quotedLine(
  hecm: NonNullable<Property['hecm']>,
  value: number,
  youngestAge: number,
  pack: ParameterPack,
): HecmLine {
  const limitPct = hecm.principalLimitPct ?? hecmPrincipalLimitFactorPct(pack, youngestAge);
  return {
    principalLimit: (limitPct / 100) * value,
    loanBalance: ((hecm.upfrontCostPct ?? 0) / 100) * value,
  };
}
