/*
 * Checks when a record inside DrawnAlone is drawn: at once for its own edits, and later for edits
 * elsewhere. Accounts draws a small list, and Fields counts its draws in the shared map. Each
 * input also carries the names of all accounts as its title, which shows how recent the plan was
 * that it was drawn with.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { makeAccount } from '../editor/accounts/accountDefaults.ts';
import { usePlan } from '../form/planContext.ts';
import { DrawnAlone } from './DrawnAlone.tsx';
import { openPlan } from './testing/openPlan.tsx';

/** How often the fields of each account were drawn, by its id. */
const drawn = new Map<string, number>();

/**
 * The key is the id, so when the first account goes, the second keeps its input element while its
 * index changes from 1 to 0.
 */
function Accounts() {
  const { plan, update } = usePlan();
  return (
    <>
      {plan.accounts.map(({ id }, index) => (
        <DrawnAlone key={id} index={index}>
          <Fields id={id} index={index} />
        </DrawnAlone>
      ))}
      <button type="button" onClick={() => update((draft) => draft.accounts.shift())}>
        Remove the first
      </button>
    </>
  );
}

function Fields({ id, index }: { readonly id: string; readonly index: number }) {
  const { plan, update } = usePlan();
  drawn.set(id, (drawn.get(id) ?? 0) + 1);
  const rename = (name: string) =>
    update((draft) => {
      const account = draft.accounts[index];
      if (account) account.name = name;
    });
  return (
    <input
      aria-label={id}
      title={plan.accounts.map(({ name }) => name).join(', ')}
      value={plan.accounts[index]?.name}
      onChange={({ target }) => rename(target.value)}
    />
  );
}

test('draws a record with its own edits, and with those of others once nobody types on', async () => {
  const plan = createEmptyPlan();
  const owner = plan.household.people[0]?.id ?? '';
  for (const id of ['one', 'two']) {
    plan.accounts.push({ ...makeAccount('cash', owner, 2026), id, name: id });
  }
  const open = await openPlan(plan, <Accounts />);
  // A copy, because the map itself goes on counting.
  const before = new Map(drawn);
  await userEvent.click(page.getByLabelText('one'));
  // Inserts the letter synchronously, so that the checks run before any pause in typing.
  document.execCommand('insertText', false, '!');
  // Lets only microtasks run, so that no timer can fire before the counts are compared.
  await Promise.resolve();
  expect(open.plan.accounts[0]?.name).toBe('one!');
  expect(drawn.get('one')).toBeGreaterThan(before.get('one') ?? 0);
  // Not drawn yet. The next check waits until its title has caught up with the new name.
  expect(drawn.get('two')).toBe(before.get('two'));
  await expect.element(page.getByLabelText('two')).toHaveAttribute('title', 'one!, two');

  // The fields of an account that has moved up the list still edit that account.
  const second = page.getByLabelText('two').element() as HTMLInputElement;
  (page.getByRole('button').element() as HTMLElement).click();
  await expect.poll(() => open.plan.accounts).toHaveLength(1);
  // This is the same element as before the removal. If it still used index 1, the edit would find
  // no account and be lost.
  await userEvent.fill(second, 'left');
  expect(open.plan.accounts[0]?.name).toBe('left');
});
