/*
 * Checks the preview from JSON text to result: a readable draft gives facts tied to their nodes,
 * and text that cannot be read as a plan gives `unavailable` without an exception.
 */
import { expect, test } from 'vitest';
import { CURRENT_PLAN_SCHEMA_VERSION } from '#engine/model/plan.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { householdMapPreviewFromDraftJson } from './householdMapPreview.ts';

test('lists what a draft does not say yet', () => {
  const preview = householdMapPreviewFromDraftJson(JSON.stringify(samplePlan()));
  expect(preview).toMatchObject({
    state: 'ok',
    facts: expect.arrayContaining([
      {
        id: 'person:ann:0',
        nodeId: 'person:ann',
        nodeLabel: 'Ann',
        fact: 'No Social Security record entered',
      },
    ]),
  });
});

// The rows fail at different steps: the first two are not JSON, `null` is JSON but no plan, and
// the last is a plan with a schema version above the current one.
test.each([
  '',
  'no plan',
  'null',
  JSON.stringify({ ...samplePlan(), schemaVersion: CURRENT_PLAN_SCHEMA_VERSION + 1 }),
])('says of %.20s that there is nothing to preview', (json) => {
  expect(householdMapPreviewFromDraftJson(json)).toEqual({ state: 'unavailable' });
});
