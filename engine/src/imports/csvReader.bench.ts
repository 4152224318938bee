import { parseBrokerPositionsCsv } from './brokerPositions.ts';
import { parseCsv } from './csvReader.ts';
import { MAX_CSV_CHARS } from './importLimits.ts';

const heading = 'Account Number,Account Name,Symbol,Description,Current Value,Cost Basis Total\n';
// This row is so long that the file reaches its greatest size before it has too many rows.
const position = `X1234,INDIVIDUAL,ABCD,${'EXAMPLE COMPANY '.repeat(32)},"$9,275.00",$8000.00\n`;
const rowCount = Math.floor((MAX_CSV_CHARS - heading.length) / position.length);
const file = heading + position.repeat(rowCount);

export const benches = {
  'a CSV of 5 MB read': () => parseCsv(file),
  'its positions added up': () => parseBrokerPositionsCsv(file),
};
