import { vi } from 'vitest';
import type { YearSeries } from '../../socialSecurity/wageTables.ts';
import type { ParameterComponents } from '../components.ts';

// For tests that expect figures of projected years: a test that imports this file before all others
// gets the federal law as it was known in 2026, whatever has been published since.

vi.mock(import('../yearTables.ts'), async (load) => {
  const tables = await load();
  const [firstAca, ...laterAca] = tables.ACA_COVERAGE_YEARS;
  const [firstHsa, ...laterHsa] = tables.HSA_LIMIT_YEARS;
  return {
    ...tables,
    ACA_COVERAGE_YEARS: [
      firstAca,
      ...laterAca.filter(({ coverageYear }) => coverageYear <= 2027),
    ] as const,
    HSA_LIMIT_YEARS: [firstHsa, ...laterHsa.filter(({ year }) => year <= 2027)] as const,
  };
});

vi.mock(import('../components.ts'), async (load) => {
  const law = await load();
  const known = Object.entries(law.PARAMETER_COMPONENTS).map(([key, component]) => {
    // The years of components outside the pack come from the tables above, which are limited
    // already.
    const years = component.resolvedOutsideThePack
      ? component.years
      : component.years.filter(({ year }) => year <= 2026);
    return [key, { ...component, years }];
  });
  return { ...law, PARAMETER_COMPONENTS: Object.fromEntries(known) as ParameterComponents };
});

vi.mock(import('../../socialSecurity/wageTables.ts'), async (load) => {
  const { AWI_BY_YEAR, PIA_BEND_POINTS } = await load();
  return {
    AWI_BY_YEAR: through(2024, AWI_BY_YEAR),
    PIA_BEND_POINTS: through(2026, PIA_BEND_POINTS),
  };
});

vi.mock(import('../../socialSecurity/publishedSeries.ts'), async (load) => {
  const series = await load();
  return {
    WAGE_BASE_BY_YEAR: through(2026, series.WAGE_BASE_BY_YEAR),
    COLA_PCT_BY_YEAR: through(2025, series.COLA_PCT_BY_YEAR),
    QUARTER_OF_COVERAGE_AMOUNT_BY_YEAR: through(2026, series.QUARTER_OF_COVERAGE_AMOUNT_BY_YEAR),
    FAMILY_MAXIMUM_BEND_POINTS: through(2026, series.FAMILY_MAXIMUM_BEND_POINTS),
  };
});

vi.mock(import('../../tax/stateTax/records/statePackYear.ts'), () => ({
  LATEST_STATE_PACK_YEAR: 2026,
}));

function through<Figure>(lastYear: number, series: YearSeries<Figure>): YearSeries<Figure> {
  return Object.fromEntries(Object.entries(series).filter(([year]) => Number(year) <= lastYear));
}
