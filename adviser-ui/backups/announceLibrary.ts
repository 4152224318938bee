import { announceFirmProfile } from '../firm/useFirmProfile.ts';
import { dispatchLibraryUpdated } from '../library/libraryUpdated.ts';

/** Makes every screen read the library and the firm profile again. */
export function announceLibrary(): void {
  announceFirmProfile();
  dispatchLibraryUpdated();
}
