import { announceFirmProfile } from '../firm/useFirmProfile.ts';
import { dispatchLibraryUpdated } from '../library/libraryUpdated.ts';

/** Lets every screen read the library again, and reports the name of the firm. */
export function announceLibrary(): void {
  announceFirmProfile();
  dispatchLibraryUpdated();
}
