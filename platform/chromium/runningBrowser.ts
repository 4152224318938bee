import { readlinkSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';

/**
 * Sends a command line to the browser that already runs on the profile, as a second start of the
 * browser would. Waits for the answer, even of a busy browser, and returns whether the browser
 * accepted the command line. Always false on Windows, where the browser does not listen for this.
 */
export async function handToRunningBrowser(
  profileFolder: string,
  commandLine: readonly string[],
): Promise<boolean> {
  try {
    // Connects to the link's target, because the path of the link itself may be too long for a
    // socket.
    const socket = connect(readlinkSync(join(profileFolder, 'SingletonSocket')));
    socket.write(['START', process.cwd(), ...commandLine].join('\0'));
    for await (const answer of socket) return String(answer) === 'ACK';
  } catch {
    // There is no link, as on Windows, or the browser behind it is ending or has ended.
  }
  return false;
}
