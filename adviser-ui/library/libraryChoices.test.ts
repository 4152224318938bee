import { expect, test } from 'vitest';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { planChoices } from './libraryChoices.ts';

const plan = (id: string, clientId: string, name: string, day: string) =>
  ({ id, clientId, name, updatedAtIso: `2026-03-${day}T12:00:00.000Z` }) as PlanSummary;

test('plans stand in the order of their clients, and tell their day where two are alike', () => {
  const plans = [
    plan('moss', 'm', 'Retire', '01'),
    plan('copy', 'a', 'Retire', '02'),
    plan('sale', 'a', 'Sell', '03'),
    plan('first', 'a', 'Retire', '04'),
    plan('lost', 'nobody', 'Retire', '05'),
  ];
  const clients = [
    { id: 'm', name: 'Moss' },
    { id: 'a', name: 'Abel' },
  ] as LibraryClient[];
  expect(planChoices(plans, clients)).toEqual([
    { value: 'copy', label: 'Abel', note: expect.stringMatching(/^Retire · .*2\D/) },
    { value: 'first', label: 'Abel', note: expect.stringMatching(/^Retire · .*4\D/) },
    { value: 'sale', label: 'Abel', note: 'Sell' },
    { value: 'moss', label: 'Moss', note: 'Retire' },
    { value: 'lost', label: 'nobody', note: 'Retire' },
  ]);
});
