/*
 * Tests who owns a recovery claim as it is created, goes stale, is taken over and is released.
 */
import { mkdtempSync, readdirSync, rmSync, utimesSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { claimRecoveryFile, type OwnedClaim } from './recoveryClaim.ts';

function claimedSocket() {
  const folder = mkdtempSync(join(tmpdir(), 'claim-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const address = join(folder, 'backend.lock');
  const claim = claimRecoveryFile(address) as OwnedClaim;
  // Dates the claim to 1970, far beyond the limit of 1,000 ms, so it is stale without waiting.
  const letAge = () => utimesSync(`${address}.claim`, 0, 0);
  return { folder, address, claim, letAge };
}

test('a claim is held until it is released, or its owner has died', () => {
  const { folder, address, claim, letAge } = claimedSocket();
  expect(claimRecoveryFile(address)).toBe('held');
  letAge();
  const next = claimRecoveryFile(address) as OwnedClaim;
  expect([claim.isMine(), next.isMine()]).toEqual([false, true]);
  // The file now holds the token of `next`, so the former owner must not delete it.
  claim.release();
  expect(next.isMine()).toBe(true);
  next.release();
  expect(readdirSync(folder)).toEqual([]);
});

test('an owner that is only slow keeps it', () => {
  const { folder, address, claim, letAge } = claimedSocket();
  letAge();
  // The refresh falls between the first check and the rename; the second check then finds a fresh
  // time and puts the claim back.
  expect(claimRecoveryFile(address, { beforeSteal: claim.refresh })).toBe('held');
  expect(claim.isMine()).toBe(true);
  expect(readdirSync(folder)).toHaveLength(1);
});
