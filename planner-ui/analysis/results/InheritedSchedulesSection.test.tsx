import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { InheritedAccountEvidence } from '#engine/ira/inherited/inheritedAccountYear.ts';
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { exampleOf } from '../../examples/testing/exampleOf.ts';
import { render } from '../../kit/renderForTest.tsx';
import { InheritedSchedulesSection } from './InheritedSchedulesSection.tsx';
import { plainRefusalCause } from './plainRefusalCause.ts';

const ENTITIES = 'estates, trusts, and other entities are not modeled';
const INCOMPLETE = 'facts are contradictory or incomplete';

test.each([
  ['beneficiary class trust is unsupported', 'needs-review', INCOMPLETE],
  ['beneficiary class Trust is unsupported', null, ENTITIES],
  ['non-individual', 'some-later-code', ENTITIES],
  ['pre-SECURE inherited regime', null, 'death before 2020 predates the modeled rules'],
  [
    'this engine scopes inherited support to IRAs',
    null,
    'inherited workplace-plan schedules are not modeled',
  ],
  ['two dates disagree', null, INCOMPLETE],
])('"%s" with the code %s: %s', (reason, code, cause) => {
  expect(plainRefusalCause(reason, code)).toBe(cause);
});

/** Renders the example's first inherited account with `changes` in each year. Returns the years. */
function show(changes: Partial<InheritedAccountEvidence> = {}) {
  const plan = exampleOf('inherited-ira-beneficiary');
  const { years } = projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR }).result;
  const changed = years.map((year) => ({
    ...year,
    inheritedAccounts: (year.inheritedAccounts ?? [])
      .slice(0, 1)
      .map((row) => ({ ...row, ...changes })),
  }));
  renderSection(plan, changed);
  return changed;
}

function renderSection(plan: Plan, years: readonly YearResult[]) {
  render(
    <InheritedSchedulesSection
      plan={plan}
      years={years}
      startYear={EXAMPLE_FIXED_YEAR}
      adj={(_, amount) => amount / 2}
    />,
  );
}

test('tells the schedule of an account, in the dollars of the page', async () => {
  const [first] = show({ requiredAmount: 2000, executedRequiredAmount: 1000, voluntaryAmount: 0 });
  await userEvent.click(page.getByText(/^Inherited IRA.*: /).first());
  await expect
    .element(page.getByRole('listitem').filter({ hasText: 'First year (2026)' }))
    .toMatchTextContent(/required \$1,000, executed \$500, voluntary \$0\.$/);
  const line = page.getByRole('table').getByRole('row').nth(1);
  await expect.element(line).toMatchTextContent(new RegExp(`^${first?.year}.*\\$1,000\\$500$`));
});

test('says what it cannot model, and not that this is an estimate too', async () => {
  show({
    refusalReason: 'two dates disagree',
    refusalCode: 'needs-review',
    requirementKind: 'legacy',
  });
  await userEvent.click(page.getByText(/^Inherited IRA.*: /).first());
  await expect
    .element(page.getByRole('status'))
    .toMatchTextContent(
      /The model does not cover these facts: facts are contradictory or incomplete\./,
    );
  expect(page.getByText('Planning estimate.').elements()).toEqual([]);
  await expect
    .element(page.getByRole('note'))
    .toMatchTextContent(/^Confirm this schedule with a tax/);
});

test('names no estimate where a trust inherits, and nothing is estimated', async () => {
  show({ refusalReason: 'a trust', requirementKind: 'none' });
  await userEvent.click(page.getByText(/^Inherited IRA.*: /).first());
  const status = page.getByRole('status');
  await expect.element(status).toMatchTextContent(/requires no amounts, though the law may\./);
  await expect.element(status).not.toMatchTextContent(/planning estimate/);
});

test('is not there for a plan that inherits nothing', async () => {
  const plan = exampleOf('example-couple');
  renderSection(plan, []);
  await expect.poll(() => document.querySelector('#inherited-schedules')).toBeNull();
});
