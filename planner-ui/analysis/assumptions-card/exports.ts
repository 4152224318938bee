/*
 * Turns a snapshot into the two formats that the page copies. The text form goes from groups to
 * rows, one line per assumption, while the JSON form writes the snapshot as it is.
 */
import {
  type AssumptionGroup,
  type AssumptionRow,
  type Provenance,
  sourceOf,
} from './assumptionRows.ts';
import type { AssumptionsSnapshot } from './snapshot.ts';

const PROVENANCE_LABEL: Readonly<Record<Provenance, string>> = {
  'user-set': 'you set this',
  'app-default': 'app default',
  'published-source': 'published source',
};

const REPLICATION_NOTES = [
  'Replication notes: deterministic results apply these returns and inflation every year;',
  'Monte Carlo varies markets around them (model, path count, and seed are chosen on the',
  'Monte Carlo page). Success = investable assets never deplete before the end of the plan.',
];

/** The card as plain text, for a person to read or another tool to take in. */
export function assumptionsExportText(snapshot: AssumptionsSnapshot): string {
  // The note is left out when null, so no empty line takes its place.
  const { planName, packYear, dataAsOf, startYear, projectedParametersNote, groups } = snapshot;
  return [
    `Corvanta assumptions, ${planName}`,
    `Tax parameters: published for ${packYear}, compiled ${dataAsOf}. The plan starts in ${startYear}.`,
    ...(projectedParametersNote === null ? [] : [projectedParametersNote]),
    '',
    ...groups.flatMap(groupLines),
    ...REPLICATION_NOTES,
  ].join('\n');
}

/**
 * The closing empty string puts a blank line between this group and the next heading or the
 * replication notes.
 */
function groupLines({ label, note, rows }: AssumptionGroup): readonly string[] {
  return [`## ${label}`, ...(note === undefined ? [] : [note]), ...rows.map(rowLine), ''];
}

/**
 * Only a row whose `sourceId` finds a source gets the bracketed publisher and address at the end.
 */
function rowLine(row: AssumptionRow): string {
  const source = sourceOf(row);
  const cited = source ? ` [${source.publisher}: ${source.url}]` : '';
  return `- ${row.label}: ${row.value} (${PROVENANCE_LABEL[row.provenance]})${cited}`;
}

export const assumptionsExportJson = (snapshot: AssumptionsSnapshot): string =>
  JSON.stringify(snapshot, null, 2);
