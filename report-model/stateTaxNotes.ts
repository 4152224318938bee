import type { YearResult } from '#engine/projection/yearResult.ts';
import { stateParamsFor } from '#engine/tax/stateTax/records/stateParams.ts';
import { stateLawOf } from '#engine/tax/stateTax/stateLaws.ts';

type TaxedYear = Pick<YearResult, 'year' | 'taxComputation'>;

/**
 * Says what the calculation of state taxes takes for granted, without repetitions, in the order of
 * the years. Leaves out issues for which `StateLaw.notes` has no text.
 */
export function stateTaxNotes(years: readonly TaxedYear[]): string[] {
  const notes = years.flatMap((taxed) =>
    stateIssuesOf(taxed).flatMap(({ state, code }) => {
      const note = stateLawOf(state).notes?.[code];
      return note ? `${stateParamsFor(state, taxed.year)?.name}: ${note}` : [];
    }),
  );
  return [...new Set(notes)];
}

export function stateIssuesOf({ taxComputation }: Pick<TaxedYear, 'taxComputation'>) {
  return (taxComputation?.issues ?? []).flatMap(({ state, ...issue }) =>
    state === undefined ? [] : { state, ...issue },
  );
}
