export interface Option<Value extends string> {
  readonly value: Value;
  readonly label: string;
}

export interface Named {
  readonly id: string;
  readonly name: string;
}

/** The options of a choice between people, accounts or other things that have a name. */
export function optionsByName(things: readonly Named[]): Option<string>[] {
  return things.map(({ id, name }) => ({ value: id, label: name }));
}
