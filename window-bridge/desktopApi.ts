/** The `desktop` object of the primary window: all that its pages may ask of the desktop process. */
export interface DesktopApi {
  /** The plan file with which the program was started; taken once, then null. */
  getPendingOpenPlanFile(): Promise<OpenedFile | null>;
  /** Called for each plan file that a later start hands over. */
  onOpenPlanFileRequest(listener: (file: OpenedFile) => void): () => void;
}

/** A file that the desktop process has read for the window: its base name and its whole text. */
export interface OpenedFile {
  readonly name: string;
  readonly content: string;
}
