import { expect, test } from 'vitest';
import { PARAMETER_PROVENANCE, RMD_QCD_PARAMETER_SOURCE } from './provenance.ts';
import { year2026 } from './year2026.ts';

test('the sources that screens cite by their id are there, each once', () => {
  const ids = PARAMETER_PROVENANCE.map((source) => source.id);
  expect(new Set(ids).size).toBe(ids.length);
  expect(ids).toEqual(
    expect.arrayContaining([
      'social-security',
      'state-income-tax',
      'medicare-irmaa',
      'rmd-qcd',
      'real-yield-curve',
    ]),
  );
});

test('the figures shown are written as amounts', () => {
  const medicare = PARAMETER_PROVENANCE.find((source) => source.id === 'medicare-irmaa');
  expect(medicare?.figures).toContain('Part B $202.90 a month');
  expect(medicare?.figures).toContain('$109,000, $137,000, $171,000, $205,000, $500,000 single');
});

test('the charitable limit that evidence cites is the one in force', () => {
  const limit = year2026.rmd.qcdAnnualLimit.toLocaleString('en-US');
  expect(RMD_QCD_PARAMETER_SOURCE.figures).toContain(`QCD exclusion limit $${limit}.`);
});
