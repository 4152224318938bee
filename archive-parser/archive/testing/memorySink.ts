/*
 * Collects written pieces and lays them out by offset in write order, so a later write over the
 * same bytes wins and gaps stay zero.
 */
import type { SeekableSink } from '../zipWriter.ts';

export function memorySink(): SeekableSink & { bytes(): Buffer } {
  const pieces: { readonly offset: number; readonly bytes: Uint8Array }[] = [];
  return {
    writeAt(offset, bytes) {
      pieces.push({ offset, bytes: Uint8Array.from(bytes) });
    },
    bytes() {
      const whole = Buffer.alloc(
        Math.max(0, ...pieces.map(({ offset, bytes }) => offset + bytes.length)),
      );
      for (const { offset, bytes } of pieces) whole.set(bytes, offset);
      return whole;
    },
  };
}
