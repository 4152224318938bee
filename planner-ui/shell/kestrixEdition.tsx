import { Link } from 'react-router';
import { Card } from '../kit/Card.tsx';
import { Notice } from '../kit/Notice.tsx';
import type { PlannerEdition } from './edition.tsx';

/** The adviser's program with its client library. */
export const KESTRIX_EDITION: PlannerEdition = {
  homeLabel: 'Library',
  storageTooltip: 'The plan is kept encrypted on this computer. Its backups are not encrypted.',
  disclaimerDataSection: (
    <Card title="Your data stays with you">
      <p>
        Nothing is stored on a server, and there are no accounts. What you enter stays on this
        computer, encrypted under a key that only your own user account can open. The backups that
        the program makes by itself are not encrypted. Nobody can bring your plans back once both
        are lost, so keep a backup on another disk: the <Link to="/settings">Settings</Link> make
        one.
      </p>
    </Card>
  ),
  disclaimerLicenseSection: (
    <Card title="Software license & third-party notices">
      <p>
        Corvanta Kestrix is licensed, not sold, under its End User License Agreement. It uses
        open-source packages, each under its own license. You can read all of them under “Legal &
        about” in the <Link to="/settings">Settings</Link>.
      </p>
    </Card>
  ),
};

/** The adviser's program on a computer without a keyring for the library's key. */
export const KEYLESS_EDITION: PlannerEdition = {
  ...KESTRIX_EDITION,
  storageTooltip: 'The plan is kept on this computer without encryption, and nowhere else.',
  homeNotice: (
    <Notice kind="info">
      <strong>Your plans are kept on this device without encryption.</strong> Set up a keyring to
      use the client library.
    </Notice>
  ),
  disclaimerDataSection: (
    <Card title="Your data stays with you">
      <p>
        Nothing is stored on a server, and there are no accounts. What you enter stays on this
        computer, without encryption. Nobody can bring it back once it is lost, so keep copies:
        Results has a button that saves a plan as a file.
      </p>
    </Card>
  ),
};
