// The records that structure a ZIP file, as far as archives use them: uncompressed data, one disk,
// no comments.

export const SIGNATURES = {
  local: 0x04034b50,
  central: 0x02014b50,
  end: 0x06054b50,
  zip64End: 0x06064b50,
  zip64Locator: 0x07064b50,
} as const;

export const LOCAL_HEADER_BYTES = 30;
export const CENTRAL_HEADER_BYTES = 46;
export const END_BYTES = 22;
export const ZIP64_END_BYTES = 56;
export const ZIP64_LOCATOR_BYTES = 20;

/** Marks a field whose value is in a ZIP64 field instead. */
export const ESCAPE_16 = 0xffff;
export const ESCAPE_32 = 0xffff_ffff;
export const ZIP64_EXTRA_ID = 1;

export const FLAG_ENCRYPTED = 1 << 0;
export const FLAG_DATA_DESCRIPTOR = 1 << 3;
const FLAG_UTF8 = 1 << 11;
const VERSION_STORE = 10;
const VERSION_ZIP64 = 45;

/** The position of an entry in its archive, and the size and checksum of its data. */
export interface ZipEntryMeta {
  readonly name: string;
  readonly byteLength: number;
  readonly crc32: number;
  readonly localHeaderOffset: number;
}

export interface DosDateTime {
  readonly time: number;
  readonly date: number;
}

/** Uses UTC, so that an archive does not depend on the time zone of the machine. */
export function dosDateTime(instant: Date): DosDateTime {
  const year = Math.min(2107, Math.max(1980, instant.getUTCFullYear()));
  const [month, day] = [instant.getUTCMonth() + 1, instant.getUTCDate()];
  const [hours, minutes] = [instant.getUTCHours(), instant.getUTCMinutes()];
  return {
    date: (year - 1980) * 512 + month * 32 + day,
    time: hours * 2048 + minutes * 32 + Math.trunc(instant.getUTCSeconds() / 2),
  };
}

type Content = Pick<ZipEntryMeta, 'name' | 'byteLength' | 'crc32'>;

/**
 * `isLong` adds ZIP64 fields, for an entry whose length is not known yet: the header has the same
 * size for every length, so it can be overwritten later.
 */
export function localHeader(
  { name, byteLength, crc32 }: Content,
  stamp: DosDateTime,
  isLong: boolean,
): Buffer {
  const nameBytes = Buffer.from(name);
  const extra = isLong ? zip64Extra([byteLength, byteLength]) : Buffer.alloc(0);
  const header = Buffer.alloc(LOCAL_HEADER_BYTES);
  header.writeUInt32LE(SIGNATURES.local, 0);
  header.writeUInt16LE(isLong ? VERSION_ZIP64 : VERSION_STORE, 4);
  header.writeUInt16LE(FLAG_UTF8, 6);
  header.writeUInt16LE(stamp.time, 10);
  header.writeUInt16LE(stamp.date, 12);
  header.writeUInt32LE(crc32, 14);
  header.writeUInt32LE(isLong ? ESCAPE_32 : byteLength, 18);
  header.writeUInt32LE(isLong ? ESCAPE_32 : byteLength, 22);
  header.writeUInt16LE(nameBytes.length, 26);
  header.writeUInt16LE(extra.length, 28);
  return Buffer.concat([header, nameBytes, extra]);
}

export function centralHeader(entry: ZipEntryMeta, stamp: DosDateTime): Buffer {
  const { name, byteLength, crc32, localHeaderOffset } = entry;
  const isLong = byteLength >= ESCAPE_32 || localHeaderOffset >= ESCAPE_32;
  const version = isLong ? VERSION_ZIP64 : VERSION_STORE;
  const nameBytes = Buffer.from(name);
  const extra = isLong ? zip64Extra([byteLength, byteLength, localHeaderOffset]) : Buffer.alloc(0);
  const header = Buffer.alloc(CENTRAL_HEADER_BYTES);
  header.writeUInt32LE(SIGNATURES.central, 0);
  header.writeUInt16LE(version, 4);
  header.writeUInt16LE(version, 6);
  header.writeUInt16LE(FLAG_UTF8, 8);
  header.writeUInt16LE(stamp.time, 12);
  header.writeUInt16LE(stamp.date, 14);
  header.writeUInt32LE(crc32, 16);
  header.writeUInt32LE(isLong ? ESCAPE_32 : byteLength, 20);
  header.writeUInt32LE(isLong ? ESCAPE_32 : byteLength, 24);
  header.writeUInt16LE(nameBytes.length, 28);
  header.writeUInt16LE(extra.length, 30);
  header.writeUInt32LE(isLong ? ESCAPE_32 : localHeaderOffset, 42);
  return Buffer.concat([header, nameBytes, extra]);
}

function zip64Extra(values: readonly number[]): Buffer {
  const extra = Buffer.alloc(4 + 8 * values.length);
  extra.writeUInt16LE(ZIP64_EXTRA_ID, 0);
  extra.writeUInt16LE(8 * values.length, 2);
  for (const [index, value] of values.entries()) {
    extra.writeBigUInt64LE(BigInt(value), 4 + 8 * index);
  }
  return extra;
}

/** The end record needs no ZIP64 fields, because archives are too small for them. */
export function endRecord(
  entries: number,
  directoryBytes: number,
  directoryOffset: number,
): Buffer {
  const end = Buffer.alloc(END_BYTES);
  end.writeUInt32LE(SIGNATURES.end, 0);
  end.writeUInt16LE(entries, 8);
  end.writeUInt16LE(entries, 10);
  end.writeUInt32LE(directoryBytes, 12);
  end.writeUInt32LE(directoryOffset, 16);
  return end;
}
