import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import { sealOf } from '../../sealedDatabase/sealedCell.ts';

/**
 * Keeps what was read from sealed cells, a value a row, since opening them takes far longer than
 * fetching them. A cell that was written anew has another seal, so nobody has to forget anything.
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
