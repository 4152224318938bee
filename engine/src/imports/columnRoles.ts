/** What a column of a spreadsheet may hold, in the order in which people choose. */
export const COLUMN_ROLE_LABEL = {
  name: 'Account name',
  type: 'Account type',
  balance: 'Balance / value',
  costBasis: 'Cost basis',
  contribution: 'Annual contribution',
  ignore: 'Ignore',
} as const;
export type ColumnRole = keyof typeof COLUMN_ROLE_LABEL;

export function guessColumnRole(headerCell: string): ColumnRole {
  return HEADER_WORDS.find(([, words]) => words.test(headerCell))?.[0] ?? 'ignore';
}

/** The first that fits decides: "Account Type" is a type, and "Cost Basis Total" no balance. */
const HEADER_WORDS: readonly (readonly [ColumnRole, RegExp])[] = [
  ['costBasis', /basis|cost/i],
  ['contribution', /contribut|saving|deposit/i],
  ['balance', /balance|value|amount|total|\$/i],
  ['type', /type|class|category|tax treatment/i],
  ['name', /account|name|description|label|holding|asset/i],
];

/** Each once, by the place of its second column. */
export function duplicateColumnRoles(roles: readonly ColumnRole[]): ColumnRole[] {
  const repeated = roles.filter((role, column) => roles.indexOf(role) < column);
  return [...new Set(repeated)].filter((role) => role !== 'ignore');
}

export function duplicateRoleMessage(duplicated: readonly ColumnRole[]): string {
  const labels = duplicated.map((role) => `“${COLUMN_ROLE_LABEL[role]}”`);
  const list = [labels.slice(0, -1).join(', '), ...labels.slice(-1)].filter(Boolean).join(' and ');
  return `More than one column is set to ${list}. Only the first would be read and the rest would be dropped without a trace, so give each column its own role, or set the extras to “Ignore”.`;
}
