/** Why a calculation was refused, for a screen to put into words. */
export type EngineRefusal =
  | { readonly kind: 'non-finite-figure'; readonly role: 'baseline' | 'proposal' | 'difference' }
  | {
      readonly kind: 'plan-headline';
      readonly reason: 'start-years-differ' | 'birth-date-missing';
      readonly side: 'baseline' | 'proposal' | null;
    }
  | {
      readonly kind: 'monte-carlo-runs';
      readonly reason: 'path-counts-differ' | 'start-years-differ';
    }
  | { readonly kind: 'insight-preview-unavailable'; readonly message: string };

/** A refusal from another thread. */
export class WorkerRefusalError extends Error {
  override readonly name = 'WorkerRefusalError';
  readonly refusal: EngineRefusal;

  constructor(message: string, refusal: EngineRefusal) {
    super(message);
    this.refusal = refusal;
  }
}

/**
 * Returns the refusal that an error stands for, or null for any other error. Most refusals are
 * recognized by name, because some of their classes belong to screens, which the engine does not
 * import.
 */
export function engineRefusalOf(error: unknown): EngineRefusal | null {
  if (error instanceof WorkerRefusalError) return error.refusal;
  if (!(error instanceof Error)) return null;
  const { role, reason, side } = error as Partial<Record<'role' | 'reason' | 'side', unknown>>;
  const of = <Value extends string>(value: unknown, ...values: readonly Value[]) =>
    values.find((known) => known === value);
  switch (error.name) {
    case 'NonFiniteComparisonError': {
      const known = of(role, 'baseline', 'proposal', 'difference');
      return known ? { kind: 'non-finite-figure', role: known } : null;
    }
    case 'PlanHeadlineRefusal': {
      const known = of(reason, 'start-years-differ', 'birth-date-missing');
      const ofSide = side === null ? null : of(side, 'baseline', 'proposal');
      return known && ofSide !== undefined
        ? { kind: 'plan-headline', reason: known, side: ofSide }
        : null;
    }
    case 'MonteCarloComparisonRefusal': {
      const known = of(reason, 'path-counts-differ', 'start-years-differ');
      return known ? { kind: 'monte-carlo-runs', reason: known } : null;
    }
    case 'InsightPreviewUnavailable':
      return { kind: 'insight-preview-unavailable', message: error.message };
    default:
      return null;
  }
}
