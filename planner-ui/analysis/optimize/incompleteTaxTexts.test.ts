import { expect, test } from 'vitest';
import { stateTaxIncompleteGuidance } from './incompleteTaxTexts.ts';

test('leads to the facts that a year’s taxes lack', () => {
  const message = 'The pension’s source is unknown.';
  const pension = { code: 'other', message, state: 'NY', missingFacts: ['sourceKind'] };
  const guidance = stateTaxIncompleteGuidance(
    [2031, 2030, 2032],
    [
      { year: 2030, taxIssues: [pension, { code: 'federal', message: 'Unknown.' }] },
      { year: 2031, taxIssues: [pension], hecmIssues: ['The loan is unknown.'] },
      { year: 2040, taxIssues: [{ code: 'federal', message: 'Of another year.' }] },
    ],
  );
  expect(guidance).toMatchObject({
    years: [2030, 2031, 2032],
    details: [message, 'Unknown.', 'The loan is unknown.'],
    worksheetLinkLabel: 'Review state tax worksheet facts',
    accountsLinkLabel: 'Review pension source details on Accounts',
  });
  expect(guidance?.summary).toMatch(
    /incomplete state income tax and other tax calculations and reverse-mortgage .* results in 2032; /,
  );
});

test('offers no links where it knows no cause', () => {
  expect(stateTaxIncompleteGuidance([])).toBeNull();
  expect(stateTaxIncompleteGuidance([2030])).toMatchObject({
    summary: expect.stringMatching(/^Tax or reverse-mortgage \(HECM\) .* unavailable .* in 2030;/),
    details: [],
    worksheetLinkLabel: null,
    accountsLinkLabel: null,
  });
});
