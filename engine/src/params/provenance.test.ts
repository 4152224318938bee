/*
 * Tests the list of cited sources as its readers meet it: ids that can be looked up, amounts
 * written out in dollars, and the publisher and address derived from the name of an IRS document.
 */
import './testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { PARAMETER_PROVENANCE, RMD_QCD_PARAMETER_SOURCE } from './provenance.ts';

test('the sources that screens cite by their id are there, each once', () => {
  const ids = PARAMETER_PROVENANCE.map((source) => source.id);
  expect(new Set(ids).size).toBe(ids.length);
  // Further ids and another order are allowed, but these five must stay.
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
  // Cents are shown only where an amount has them, so 202.90 keeps its final 0 while 109,000 has
  // no decimals.
  expect(medicare?.figures).toContain('Part B $202.90 a month');
  expect(medicare?.figures).toContain('$109,000, $137,000, $171,000, $205,000, $500,000 single');
});

test('the charitable limit is cited with the rules of distributions', () => {
  expect(RMD_QCD_PARAMETER_SOURCE.figures).toContain('QCD exclusion limit $111,000.');
});

test.each([
  ['federal-income-tax', 'IRS, Rev. Proc. 2025-32', 'rp-25-32.pdf'],
  ['premium-tax-credit', 'IRS, Rev. Proc. 2025-25', 'rp-25-25.pdf'],
  ['retirement-plan-limits', 'IRS, Notice 2025-67', 'n-25-67.pdf'],
  ['hsa-limits', 'IRS, Rev. Proc. 2025-19', 'rp-25-19.pdf'],
])('the figures of %s are cited from %s', (id, publisher, file) => {
  // "Notice 2025-67" gives the file name `n-25-67.pdf`, and a "Rev. Proc." gives one that starts
  // with `rp`.
  const source = PARAMETER_PROVENANCE.find((cited) => cited.id === id);
  expect(source).toMatchObject({ publisher, url: `https://www.irs.gov/pub/irs-drop/${file}` });
});
