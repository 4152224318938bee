export type MigrationVendor = 'projectionlab' | 'rightcapital' | 'emoney' | 'moneyguide';

/** What the program knows of another planning tool whose files clients bring. */
export interface MigrationAdapter {
  readonly vendor: MigrationVendor;
  readonly displayName: string;
  /** Finds the tool's name, in upper and lower case and in some variants. */
  readonly namePattern: RegExp;
  /** The reader that takes values from the tool's exports, if there is one. */
  readonly mapper?: 'projectionLab';
  readonly maps: readonly string[];
  readonly limitations: readonly string[];
  /** Tells the user what to do with a file of the tool if no value was taken from it. */
  readonly manualPath: string;
}

export const NO_FORMAT_MANUAL_PATH =
  'Bring balances over with the broker CSV or spreadsheet import, and seed income and taxes from last year’s Form 1040; everything else is typed on the planner screens.';

export const PROJECTION_LAB: MigrationAdapter = {
  vendor: 'projectionlab',
  displayName: 'ProjectionLab',
  namePattern: nameAsWord('projection[ -]?lab'),
  mapper: 'projectionLab',
  maps: [
    'Accounts and balances, typed by keyword (cash, taxable, traditional, Roth, HSA, property, debt)',
    'Taxable cost basis where the export carries it',
    'Income sources: wages-like streams as wages, the rest as recurring ordinary income',
    'Expenses, summed into baseline annual spending',
    'Birth year, as a July-1 date of birth',
    'A retirement milestone age',
  ],
  limitations: [
    'Withdrawal strategy, Roth conversions, market assumptions, and scenarios do not transfer between planning tools. They are modeling choices, not data, and Corvanta models them differently.',
    'Social Security is deferred to the Social Security screen on purpose: Corvanta needs a claim age and a benefit basis, not the dollar figure another tool projected.',
    'Filing status and state are not in the export and are defaulted, so both need setting on the Household screen.',
    'Account types the keyword map does not recognize (crypto, collectibles, business interests) are reported unmapped rather than guessed into the nearest bucket.',
  ],
  manualPath:
    'The JSON data export is the file that maps: if it has not been through the ProjectionLab import yet, start there. If it has already been tried and would not go through, or all you have is a PDF or a printed report, which maps nothing, bring balances over with the broker CSV or spreadsheet import instead, seed income and taxes from last year’s Form 1040, and type the rest on the planner screens.',
};

/** The known planning tools, in the order in which they are looked for and listed. */
export const MIGRATION_ADAPTERS: readonly MigrationAdapter[] = [
  PROJECTION_LAB,
  withoutFormat('rightcapital', 'RightCapital', 'rightcapital'),
  withoutFormat('emoney', 'eMoney', 'emoney(?:advisor)?'),
  withoutFormat('moneyguide', 'MoneyGuide', 'moneyguide(?:pro|elite|one)?'),
];

function withoutFormat(
  vendor: MigrationVendor,
  displayName: string,
  name: string,
): MigrationAdapter {
  return {
    vendor,
    displayName,
    namePattern: nameAsWord(name),
    maps: [],
    limitations: noFormatLimitations(displayName),
    manualPath: NO_FORMAT_MANUAL_PATH,
  };
}

/** Matches whole words only: "projection labels" names no tool. */
function nameAsWord(name: string): RegExp {
  return new RegExp(`(?<!\\p{L})${name}(?!\\p{L})`, 'giu');
}

export function noFormatLimitations(displayName: string): readonly string[] {
  return [
    `Nothing is mapped automatically. Corvanta has no substantiated ${displayName} export format, no documented machine-readable export this project holds a real sample of, and it does not bundle proprietary samples, so there is no format to sniff and no field mapping that could be justified.`,
    'A mapping invented from a format nobody here has seen is the failure mode that matters: it would land wrong numbers in a plan while looking like a successful import. Identification without mapping is the honest position, not a placeholder.',
    'The data is not unimportant. The format is unsubstantiated. What can be brought across from this file is stated separately below.',
    `What would change this: a real ${displayName} export from a trial account, checked in as a substantiated format with its own test files and version sniffing. Then, and only then, is field mapping in scope.`,
  ];
}
