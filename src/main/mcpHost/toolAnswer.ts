export type ToolAnswer =
  | {
      readonly ok: true;
      /** Sent to the model as JSON. */
      readonly value: object;
    }
  | ToolRefusal;

export interface ToolRefusal {
  readonly ok: false;
  /** Explains the refusal to the model. */
  readonly message: string;
}

export const answered = (value: object): ToolAnswer => ({ ok: true, value });

export const refused = (message: string): ToolRefusal => ({ ok: false, message });
