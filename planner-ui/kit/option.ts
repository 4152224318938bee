/** One of the things that a person can choose from. */
export interface Option<Value extends string> {
  readonly value: Value;
  readonly label: string;
}
