import type { LibraryKind } from './adviserApi.ts';

interface LibraryNouns {
  readonly summary: string;
  readonly switchLabel: string;
  readonly switchHint: string;
  readonly consentSummary: string;
  readonly consentDetail: string;
  readonly libraryWord: string;
}

/** The words for a library in texts about the access of AI applications. */
export const libraryNouns = (kind: LibraryKind): LibraryNouns => NOUNS[kind];

const NOUNS: Readonly<Record<LibraryKind, LibraryNouns>> = {
  firm: {
    summary: 'your client households',
    switchLabel: 'Client households',
    switchHint: 'Let this app open and read your saved client households and their plans.',
    consentSummary: 'read your client households and their plans',
    consentDetail:
      'The app will be able to list the client households and plans in your library and load any of them.',
    libraryWord: 'client households',
  },
  personal: {
    summary: 'your saved library',
    switchLabel: 'My saved library',
    switchHint: 'Let this app open and read plans you’ve saved.',
    consentSummary: 'read your saved plans',
    consentDetail: 'The app will be able to list the plans in your library and load any of them.',
    libraryWord: 'library',
  },
};
