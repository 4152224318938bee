/*
 * Checks that an edition is recognised by both of its years together, and that the address kept
 * with it also occurs among the parameter sources.
 */
import { expect, test } from 'vitest';
import { PARAMETER_PROVENANCE } from '../params/provenance.ts';
import {
  CURRENT_LIFE_TABLE_EDITION,
  isCurrentLifeTableEdition,
  knownLifeTableEdition,
} from './lifeTableEdition.ts';

test.each([
  ['the one in use', { periodYear: 2023, trusteesReportYear: 2026 }, true],
  ['one that never was', { periodYear: 2023, trusteesReportYear: 2025 }, false],
  ['none, of a result stored before editions were', undefined, false],
])('an edition: %s', (_, edition, isCurrent) => {
  expect(isCurrentLifeTableEdition(edition)).toBe(isCurrent);
  // `toBe` compares identity: the lookup has to return the shared constant, not the equal literal
  // that was passed in.
  expect(knownLifeTableEdition(edition)?.edition).toBe(
    isCurrent ? CURRENT_LIFE_TABLE_EDITION : undefined,
  );
});

test('the address of the table leads to its entry among the sources', () => {
  const url = knownLifeTableEdition(CURRENT_LIFE_TABLE_EDITION)?.url;
  expect(PARAMETER_PROVENANCE.find((source) => source.url === url)?.id).toBe('period-life-table');
});
