import { crc32 } from 'node:zlib';
import {
  COMPLETE_EXPORT_MAX_COMPONENT_BYTES,
  COMPLETE_EXPORT_MAX_ENTRIES,
} from './archiveLimits.ts';
import { assertSafeEntryName } from './entryNames.ts';
import { CompleteExportError } from './exportFailure.ts';
import {
  centralHeader,
  dosDateTime,
  endRecord,
  localHeader,
  type ZipEntryMeta,
} from './zipRecords.ts';

/** The destination of an archive. `writeAt` has to write all bytes or throw. */
export interface SeekableSink {
  writeAt(offset: number, bytes: Uint8Array): void;
}

export type WriteBytes = (bytes: Uint8Array) => void;

/**
 * How many bytes are collected before they are written: a few large writes are much faster than one
 * for each line.
 */
const WRITE_BUFFER_BYTES = 256 * 1024;

/**
 * Writes an archive from front to back. Only the headers of streamed entries are written again,
 * once their lengths are known. After an error while an entry was being written, the output is
 * unusable.
 */
export class StoreZipWriter {
  readonly #sink: SeekableSink;
  readonly #stamp;
  readonly #entries: ZipEntryMeta[] = [];
  readonly #names = new Set<string>();
  #offset = 0;
  #isFinalized = false;

  constructor(sink: SeekableSink, stampedAt: Date = new Date(0)) {
    this.#sink = sink;
    this.#stamp = dosDateTime(stampedAt);
  }

  addEntry(name: string, data: Uint8Array): ZipEntryMeta {
    this.#admit(name);
    if (data.length > COMPLETE_EXPORT_MAX_COMPONENT_BYTES) throw tooLarge(name);
    const content = { name, byteLength: data.length, crc32: crc32(data) };
    const localHeaderOffset = this.#offset;
    this.#append(localHeader(content, this.#stamp, false));
    this.#append(data);
    return this.#keep({ ...content, localHeaderOffset });
  }

  /** Adds an entry whose data `writePayload` produces piece by piece. */
  addStreamingEntry(name: string, writePayload: (write: WriteBytes) => void): ZipEntryMeta {
    this.#admit(name);
    const localHeaderOffset = this.#offset;
    const content = { name, byteLength: 0, crc32: 0 };
    this.#append(localHeader(content, this.#stamp, true));

    let gathered: Uint8Array[] = [];
    let gatheredBytes = 0;
    const flush = () => {
      this.#append(Buffer.concat(gathered));
      gathered = [];
      gatheredBytes = 0;
    };
    writePayload((chunk) => {
      content.byteLength += chunk.length;
      if (content.byteLength > COMPLETE_EXPORT_MAX_COMPONENT_BYTES) throw tooLarge(name);
      content.crc32 = crc32(chunk, content.crc32);
      // Copied, because the caller may reuse the buffer.
      gathered.push(Uint8Array.from(chunk));
      gatheredBytes += chunk.length;
      if (gatheredBytes >= WRITE_BUFFER_BYTES) flush();
    });
    flush();
    this.#sink.writeAt(localHeaderOffset, localHeader(content, this.#stamp, true));
    return this.#keep({ ...content, localHeaderOffset });
  }

  /** Writes the directory and the end record. Returns the length of the archive in bytes. */
  finalize(): number {
    this.#refuseIfFinalized();
    this.#isFinalized = true;
    const directoryOffset = this.#offset;
    for (const entry of this.#entries) this.#append(centralHeader(entry, this.#stamp));
    const directoryBytes = this.#offset - directoryOffset;
    this.#append(endRecord(this.#entries.length, directoryBytes, directoryOffset));
    return this.#offset;
  }

  #admit(name: string): void {
    this.#refuseIfFinalized();
    if (this.#entries.length >= COMPLETE_EXPORT_MAX_ENTRIES) {
      throw new CompleteExportError('resource_limit');
    }
    assertSafeEntryName(name, this.#names);
  }

  #refuseIfFinalized(): void {
    if (this.#isFinalized) throw new CompleteExportError('schema_invalid');
  }

  #append(bytes: Uint8Array): void {
    if (bytes.length > 0) this.#sink.writeAt(this.#offset, bytes);
    this.#offset += bytes.length;
  }

  #keep(entry: ZipEntryMeta): ZipEntryMeta {
    this.#entries.push(entry);
    return entry;
  }
}

function tooLarge(componentPath: string): CompleteExportError {
  return new CompleteExportError('resource_limit', { componentPath });
}
