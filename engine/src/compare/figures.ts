/**
 * A figure of two plans. The difference is the proposal's less the baseline's, and never rounded.
 */
export interface ScalarComparison {
  readonly baseline: number;
  readonly proposal: number;
  readonly delta: number;
}

export type NullableScalarComparison = {
  readonly [Side in keyof ScalarComparison]: number | null;
};

/** Says which figure of a comparison is no finite number. */
export class NonFiniteComparisonError extends Error {
  override readonly name = 'NonFiniteComparisonError';
  readonly role: 'baseline' | 'proposal' | 'difference';

  constructor(role: NonFiniteComparisonError['role']) {
    super(`The ${role} of a comparison is not a finite number.`);
    this.role = role;
  }
}

export function finiteComparand(value: number, role: NonFiniteComparisonError['role']): number {
  if (!Number.isFinite(value)) throw new NonFiniteComparisonError(role);
  return value;
}

export function compareScalars(baseline: number, proposal: number): ScalarComparison {
  finiteComparand(baseline, 'baseline');
  finiteComparand(proposal, 'proposal');
  return { baseline, proposal, delta: finiteComparand(proposal - baseline, 'difference') };
}

export function compareNullableScalars(
  baseline: number | null,
  proposal: number | null,
): NullableScalarComparison {
  if (baseline !== null && proposal !== null) return compareScalars(baseline, proposal);
  if (baseline !== null) finiteComparand(baseline, 'baseline');
  if (proposal !== null) finiteComparand(proposal, 'proposal');
  return { baseline, proposal, delta: null };
}

/** Two records of figures, member by member. */
export type ComparedFigures<Figures> = { readonly [Member in keyof Figures]: ScalarComparison };

export function compareRecord<Figures extends Readonly<Record<string, number>>>(
  baseline: Figures,
  proposal: Figures,
): ComparedFigures<Figures> {
  const pairs = Object.entries(baseline).map(([member, figure]) => [
    member,
    compareScalars(figure, proposal[member] ?? Number.NaN),
  ]);
  return Object.fromEntries(pairs) as ComparedFigures<Figures>;
}
