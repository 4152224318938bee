import { expect, test } from 'vitest';
import { estimateCredits } from './credits.ts';
import { parseSsaStatementXml } from './ssaStatement.ts';

const OSSS = 'http://ssa.gov/osss/schemas/2.0';

const statement = (earnings = '', dob = '1962-03-04', namespace = OSSS) =>
  `<osss:OnlineSocialSecurityStatementData xmlns:osss="${namespace}">
    <osss:FileCreationDate>2026-02-01</osss:FileCreationDate>
    <osss:UserInformation>
      <osss:Name>Wanda Worker</osss:Name><osss:DateOfBirth> ${dob} </osss:DateOfBirth>
    </osss:UserInformation>
    <osss:EarningsRecord>${earnings}</osss:EarningsRecord>
  </osss:OnlineSocialSecurityStatementData>`;

const year = (start: string | number, amount: string | number, end = start) =>
  `<osss:Earnings startYear="${start}" endYear="${end}"><osss:FicaEarnings>${amount}</osss:FicaEarnings></osss:Earnings>`;

test('reads a statement', () => {
  expect(
    parseSsaStatementXml(statement(year(2019, 300) + year(2018, 0) + year(2019, 120))),
  ).toEqual({
    ok: true,
    dob: '1962-03-04',
    rows: [
      { year: 2019, amount: 420 },
      { year: 2018, amount: 0 },
    ],
    statementName: 'Wanda Worker',
    fileCreationDate: '2026-02-01',
    yearRangeWarnings: [],
  });
});

test.each<[what: string, earnings: string, rows: [year: number, amount: number][]]>([
  ['a year not recorded yet', year(2024, 61_000) + year(2025, -1), [[2024, 61_000]]],
  [
    'years out of range',
    [1950, 1951, 2100, 2101, '', 'x'].map((start) => year(start, 5)).join(''),
    [
      [1951, 5],
      [2100, 5],
    ],
  ],
  [
    'an amount that cannot be read',
    year(2001, 'none') + year(2002, '12.50 USD'),
    [
      [2001, 0],
      [2002, 12.5],
    ],
  ],
])('takes what a statement says of %s', (_, earnings, rows) => {
  expect(parseSsaStatementXml(statement(earnings))).toMatchObject({
    rows: rows.map(([rowYear, amount]) => ({ year: rowYear, amount })),
  });
});

test('books earnings of several years in the first, and says so', () => {
  expect(parseSsaStatementXml(statement(year(2015, 900, 2017)))).toMatchObject({
    rows: [{ year: 2015, amount: 900 }],
    yearRangeWarnings: [expect.stringContaining('startYear=2015 and endYear=2017')],
  });
});

test.each<[what: string, text: string, message: RegExp]>([
  ['an empty file', ' \n', /^Empty or invalid XML document\.$/],
  ['malformed text', '<a><b></a>', /^XML parse error: .{10,200}$/s],
  ['another document', '<html/>', /^Not a recognized SSA online statement export/],
  [
    'a root of another namespace',
    statement('', '1962-03-04', 'http://example.com/osss/schemas/2.0'),
    /^Not a recognized SSA online statement export/,
  ],
  [
    'another version',
    statement('', '1962-03-04', 'http://ssa.gov/osss/schemas/3.0'),
    /^Not a recognized SSA online statement export/,
  ],
  ['a 13th month', statement('', '1962-13-01'), /missing a valid DateOfBirth/],
  ['the year 0', statement('', '0000-01-01'), /missing a valid DateOfBirth/],
])('refuses %s', (_, text, message) => {
  expect(parseSsaStatementXml(text)).toEqual({
    ok: false,
    message: expect.stringMatching(message),
  });
});

test('leaves the days of a month of birth alone', () => {
  expect(parseSsaStatementXml(statement('', '1962-02-31'))).toMatchObject({ ok: true });
});

test.each([
  { earnings: [[2020, 2_000_000]], override: null, credits: 4 },
  // In 2020, each credit took earnings of $1,410.
  { earnings: [[2020, 1409]], override: null, credits: 0 },
  {
    earnings: [
      [2020, 1410],
      [2020, 1410],
    ],
    override: undefined,
    credits: 2,
  },
  // Years before 1978 count like 1978, with $250 for each credit.
  { earnings: [[1970, 749]], override: null, credits: 2 },
  {
    earnings: Array.from({ length: 12 }, (_, i) => [1990 + i, 50_000]),
    override: null,
    credits: 40,
  },
  { earnings: [[2020, 2_000_000]], override: 0, credits: 0 },
  { earnings: [], override: 40, credits: 40 },
])('counts $credits credits', ({ earnings, override, credits }) => {
  const rows = earnings.map(([rowYear = 0, amount = 0]) => ({ year: rowYear, amount }));
  expect(estimateCredits(rows, override)).toEqual({
    credits,
    eligible: credits === 40,
    estimated: override == null,
  });
});
