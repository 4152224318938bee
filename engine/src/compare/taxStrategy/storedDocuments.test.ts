/*
 * Guards the stored format of tax documents. One test reads a saved evaluation with its view and
 * tradeoffs, recomputes their hashes and verifies that they belong together. The other holds the
 * table of published tax years against the parameter packs.
 */
import { expect, test } from 'vitest';
import { PARAMETER_DATA_AS_OF } from '../../params/dataEdition.ts';
import { packForYear } from '../../params/packForYear.ts';
import { parseTaxStrategyEvaluation, taxStrategyEvaluationHash } from './evaluationSchema.ts';
import { verifyTaxOpportunityViewBinding } from './opportunityBinding.ts';
import { parseTaxOpportunityView, taxOpportunityViewHash } from './opportunityViewSchema.ts';
import { PUBLISHED_INCOME_TAX_YEARS } from './storedFormat.ts';
import stored from './testing/storedDocuments.json' with { type: 'json' };
import { verifyTaxStrategyTradeoffsBinding } from './tradeoffsBinding.ts';
import { parseTaxStrategyTradeoffs, taxStrategyTradeoffsHash } from './tradeoffsSchema.ts';

// If this test fails, advisers can no longer open checklists from 2026: mend the code, never
// `storedDocuments.json`.
test('documents that were stored in 2026 are read, and belong together', () => {
  const evaluation = parseTaxStrategyEvaluation(JSON.parse(stored.evaluationJson));
  const view = parseTaxOpportunityView(JSON.parse(stored.viewJson));
  const tradeoffs = parseTaxStrategyTradeoffs(JSON.parse(stored.tradeoffsJson));
  // The hashes are computed from the parsed values, not from the stored text, so a schema or
  // serialization that changes what it reads shows up here.
  expect(taxStrategyEvaluationHash(evaluation)).toBe(stored.evaluationHash);
  expect(taxOpportunityViewHash(view)).toBe(stored.viewHash);
  expect(taxStrategyTradeoffsHash(tradeoffs)).toBe(stored.tradeoffsHash);
  // These calls return nothing; a mismatch makes them throw, which fails the test.
  verifyTaxOpportunityViewBinding(view, evaluation);
  verifyTaxStrategyTradeoffsBinding(tradeoffs, evaluation);
});

test('the years without published law are those of the law data', () => {
  // Widened to numbers because `includes` on the literal tuple would not accept an arbitrary year.
  const published: readonly number[] = PUBLISHED_INCOME_TAX_YEARS[PARAMETER_DATA_AS_OF];
  for (let year = 2020; year < 2060; year += 1) {
    expect(
      packForYear(year).isStandIn,
      `${year}: new law data needs a new PARAMETER_DATA_AS_OF, and a line for it in PUBLISHED_INCOME_TAX_YEARS`,
    ).toBe(!published.includes(year));
  }
});
