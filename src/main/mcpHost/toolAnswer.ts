export type ToolAnswer =
  | {
      readonly ok: true;
      /** Goes out as JSON. */
      readonly value: object;
    }
  | ToolRefusal;

export interface ToolRefusal {
  readonly ok: false;
  /** For the model: what is wrong, and what it or the user can do. */
  readonly message: string;
}

export const answered = (value: object): ToolAnswer => ({ ok: true, value });

export const refused = (message: string): ToolRefusal => ({ ok: false, message });
