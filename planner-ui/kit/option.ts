/** One of the things that a person can choose from. */
export interface Option<Value extends string> {
  readonly value: Value;
  readonly label: string;
}

export interface Named {
  readonly id: string;
  readonly name: string;
}

/** A choice between people, accounts or whatever else has a name. */
export function optionsByName(things: readonly Named[]): Option<string>[] {
  return things.map(({ id, name }) => ({ value: id, label: name }));
}
