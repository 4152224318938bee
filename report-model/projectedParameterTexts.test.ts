import '#engine/params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import {
  parameterFiguresCsvValue,
  projectedParametersSentence,
} from './projectedParameterTexts.ts';

test('says which figures are projected, and by which growth', () => {
  const growth = { inflationPct: 2.1, healthcareExtraInflationPct: 0.2 };
  const sentence = projectedParametersSentence(2026, growth);
  expect(sentence).toContain(
    "From 2027, tax brackets, retirement-plan limits (with the QCD limit), Social Security figures, and Medicare premiums are projected from their 2026 figures; from 2028, HSA limits are projected from their 2027 figures. Until Corvanta loads each agency's own figures, they grow at this plan's 2.1% inflation assumption, and Medicare premiums at its 2.3% healthcare inflation (its inflation plus its healthcare premium); the agencies' figures will differ. State income tax uses",
  );
  expect(sentence).toMatch(/those of .* from 202\d/);
  expect(sentence).toContain(
    " and Washington's from 2029, which their own statutes index to inflation, grow at this plan's 2.1% inflation assumption.",
  );
});

test('tells the years of a plan that starts when all figures are projected', () => {
  const sentence = projectedParametersSentence(2030, {
    inflationPct: 2.5,
    healthcareExtraInflationPct: 3,
  });
  expect(sentence).toMatch(
    /^From 2030, .* from their 2026 figures; from 2030, HSA limits are .* 2027/,
  );
  // By 2030, the District of Columbia has the federal deduction again.
  expect(sentence).not.toContain('District of Columbia');
  expect(sentence).toMatch(/, and those of Arkansas, Arizona, .* from 2030, which their own/);
});

test('says of a single year what its figures rest on', () => {
  expect(parameterFiguresCsvValue(2026)).toBe('published');
  expect(parameterFiguresCsvValue(2027)).toMatch(/^federal projected from 2026; state enacted /);
  expect(parameterFiguresCsvValue(2040)).toMatch(
    /^federal projected from 2026 and 2027; state enacted where loaded else 2026 held; federal-following state deductions move with federal; AR and .* deductions statute-indexed at plan inflation$/,
  );
});
