import { type ByYear, FIRST_YEAR, inYear, publicationFor } from './byYear.ts';
import type { RetirementRule, StateRecord } from './stateRecord.ts';

/**
 * A state's law as its folder writes it. Each field is a plain value, or a table by year with
 * sources. A plain value that changes has to become such a table.
 */
export type StateFigures = Pick<StateRecord, 'code' | 'name'> & {
  readonly [Field in keyof WrittenLaw]:
    | WrittenLaw[Field]
    | ByYear<NonNullable<WrittenLaw[Field]> | NullWhereRemovable<Field>>;
};

interface WrittenLaw
  extends Omit<
    StateRecord,
    | 'code'
    | 'name'
    | 'standardDeductionYear'
    | 'retirementPrivate'
    | 'retirementPublic'
    | 'retirementRuleShared'
  > {
  readonly retirement: RetirementRule;
  /**
   * The rule for public pensions. If absent, they share `retirement` with private retirement
   * income.
   */
  readonly publicPensions?: RetirementRule;
}

type NullWhereRemovable<Field extends keyof WrittenLaw> =
  Record<never, never> extends Pick<WrittenLaw, Field> ? null : never;

export function recordForYear({ code, name, ...figures }: StateFigures, year: number): StateRecord {
  const inForce = Object.entries<unknown>(figures)
    .map(([field, written]) => [field, isByYear(written) ? inYear(written, year) : written])
    .filter(([, figure]) => figure !== null);
  const { retirement, publicPensions, ...law }: WrittenLaw = Object.fromEntries(inForce);
  const { standardDeduction } = figures;
  return {
    code,
    name,
    ...law,
    standardDeductionYear: isByYear(standardDeduction)
      ? publicationFor(standardDeduction, year).from
      : FIRST_YEAR,
    retirementPrivate: retirement,
    retirementPublic: publicPensions ?? retirement,
    retirementRuleShared: publicPensions === undefined,
  };
}

function isByYear(written: unknown): written is ByYear<unknown> {
  return typeof written === 'object' && written !== null && 'published' in written;
}
