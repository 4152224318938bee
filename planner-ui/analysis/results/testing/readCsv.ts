import { UTF8_BYTE_ORDER_MARK } from '#report-model/csv.ts';

/** Reads a CSV table. A cell in quotes may hold commas and doubled quotes, but no line breaks. */
export function readCsv(text: string): readonly (readonly string[])[] {
  return text
    .replace(UTF8_BYTE_ORDER_MARK, '')
    .split('\n')
    .map((line) =>
      [...line.matchAll(/(?:^|,)(?:"((?:[^"]|"")*)"|([^,]*))/g)].map(
        ([, quoted, bare = '']) => quoted?.replaceAll('""', '"') ?? bare,
      ),
    );
}
