import type { Server } from 'node:net';
import type { OwnedClaim } from './recoveryClaim.ts';

interface SocketRecovery {
  listen(): Promise<Server | 'in-use'>;
  /** Whether a holder answers at the socket. */
  probeAlive(): Promise<boolean>;
  claimRecovery(): OwnedClaim | 'held';
  removeSocket(): void;
}

/**
 * Takes over a lock whose holder was killed and has left its socket behind. Several may try at once:
 * the claim admits one of them, and whoever has lost it meanwhile gives up.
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
    // Somebody may have recovered it between the look and the claim.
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
