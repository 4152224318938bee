import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { formatUpdated } from '#planner-ui/explain/times.ts';
import type { SearchOption } from '#planner-ui/kit/SearchSelect.tsx';
import { compareNames } from './inOrderOfNames.ts';

/**
 * The plans of several clients, to choose one from. If a client is not in `clients`, its id is
 * shown.
 */
export function planChoices(
  plans: readonly PlanSummary[],
  clients: readonly LibraryClient[],
): readonly SearchOption<string>[] {
  const names = new Map(clients.map(({ id, name }) => [id, name]));
  return toldApart(
    plans.map(({ id, clientId, name, updatedAtIso }) => ({
      value: id,
      label: names.get(clientId) ?? clientId,
      note: name,
      updatedAtIso,
    })),
  );
}

/** Clients, or the plans of one client, to choose one from. */
export function choicesByName(
  things: readonly Pick<PlanSummary, 'id' | 'name' | 'updatedAtIso'>[],
): readonly SearchOption<string>[] {
  return toldApart(
    things.map(({ id, name, updatedAtIso }) => ({
      value: id,
      label: name,
      note: '',
      updatedAtIso,
    })),
  );
}

interface NamedChoice {
  readonly value: string;
  readonly label: string;
  readonly note: string;
  readonly updatedAtIso: string;
}

/**
 * Sorts choices by `label` and `note`. Choices in which both are the same also show when they were
 * last changed.
 */
function toldApart(choices: readonly NamedChoice[]): readonly SearchOption<string>[] {
  const compare = (a: NamedChoice, b: NamedChoice) =>
    compareNames(a.label, b.label) || compareNames(a.note, b.note);
  const inOrder = choices.toSorted(compare);
  return inOrder.map((choice, place) => {
    const { value, label, note, updatedAtIso } = choice;
    const isAlike = [inOrder[place - 1], inOrder[place + 1]].some(
      (other) => other && compare(choice, other) === 0,
    );
    const day = isAlike ? formatUpdated(updatedAtIso) : '';
    return { value, label, note: [note, day].filter(Boolean).join(' · ') };
  });
}
