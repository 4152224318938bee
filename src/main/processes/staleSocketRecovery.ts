import type { Server } from 'node:net';
import type { OwnedClaim } from './recoveryClaim.ts';

interface SocketRecovery {
  listen(): Promise<Server | 'in-use'>;
  /** Whether a running process holds the lock, or may hold it. */
  probeAlive(): Promise<boolean>;
  claimRecovery(): OwnedClaim | 'held';
  removeSocket(): void;
}

/**
 * Takes over a lock whose holder was killed and has left its socket behind. If several processes
 * try at once, only the owner of the claim (`OwnedClaim`) goes on, and it gives up if it loses the
 * claim.
 */
export async function recoverStaleSocket({
  listen,
  probeAlive,
  claimRecovery,
  removeSocket,
}: SocketRecovery): Promise<Server | 'in-use'> {
  if (await probeAlive()) return 'in-use';
  const claim = claimRecovery();
  if (claim === 'held') return 'in-use';
  try {
    // Another process may have taken over the lock before this one got the claim.
    if (await probeAlive()) return 'in-use';
    claim.refresh();
    if (!claim.isMine()) return 'in-use';
    removeSocket();
    const listener = await listen();
    if (listener === 'in-use' || claim.isMine()) return listener;
    listener.close();
    return 'in-use';
  } finally {
    claim.release();
  }
}
