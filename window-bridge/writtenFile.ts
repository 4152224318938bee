/** A file that was saved where the user chose. */
export interface WrittenFile {
  readonly ok: true;
  readonly path: string;
  readonly name: string;
}
