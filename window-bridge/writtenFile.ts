/** A file that was saved where the person chose. */
export interface WrittenFile {
  readonly ok: true;
  readonly path: string;
  readonly name: string;
}
