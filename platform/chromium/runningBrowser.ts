import { readlinkSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';

const ANSWER_TIMEOUT_MS = 2_000;

/**
 * Tells the browser that runs on a profile what a second launch would tell it: its command line.
 * Answers whether the browser has taken it; on Windows none listens here.
 */
export async function handToRunningBrowser(
  profileFolder: string,
  commandLine: readonly string[],
): Promise<boolean> {
  try {
    // Where the link leads is short enough for a socket, however deep the profile lies.
    const socket = connect(readlinkSync(join(profileFolder, 'SingletonSocket')));
    socket.setTimeout(ANSWER_TIMEOUT_MS, () => socket.destroy());
    socket.write(['START', process.cwd(), ...commandLine].join('\0'));
    for await (const answer of socket) return String(answer) === 'ACK';
  } catch {
    // It ends just now, or has ended and left its link behind.
  }
  return false;
}
