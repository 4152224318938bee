/*
 * Turns the household's people into select options, in household order, with ids as values.
 */
import type { Plan } from '#engine/model/plan.ts';
import type { Option } from '../../kit/option.ts';

export function peopleOptions({ household }: Plan): readonly Option<string>[] {
  return household.people.map(({ id, name }) => ({ value: id, label: name }));
}
