import { announceFirmProfile } from '../firm/useFirmProfile.ts';
import { dispatchLibraryUpdated } from '../library/libraryUpdated.ts';

/** Tells the screens that follow changes of the library or the firm profile to read them again. */
export function announceLibrary(): void {
  announceFirmProfile();
  dispatchLibraryUpdated();
}
