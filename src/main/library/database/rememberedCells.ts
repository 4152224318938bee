import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import { sealOf } from '../../sealedDatabase/sealedCell.ts';

/**
 * Caches what was read from encrypted cells, one value per row, because decrypting a cell takes far
 * longer than fetching it. The cache never has to be cleared: a rewritten cell has another seal
 * (see `sealOf`) and is read again.
 */
export function rememberedCells<Value extends object>() {
  const known = new Map<string, { readonly seal: string; readonly value: Value }>();
  /** Null for a damaged cell. */
  return (rowId: string, cell: Uint8Array, read: () => Value): Value | null => {
    const seal = sealOf(cell);
    const found = known.get(rowId);
    if (found?.seal === seal) return found.value;
    const value = orNull(read);
    if (value) known.set(rowId, { seal, value });
    return value;
  };
}
