/*
 * Checks the shared field schemas by the values they pass and by the exact messages with which
 * they refuse others. Two helpers turn a failed parse into plain pairs of path and message, or
 * into messages alone, so that whole lists can be compared. The later part nests a record in a
 * list in a document, each wrapped by `withRules`, to show when such rules run beside a field's
 * own refusal and when they stay silent.
 */
import { describe, expect, test } from 'vitest';
import * as z from 'zod';
import {
  asPersonId,
  asPositiveUsdCents,
  assertedFactProvenanceSchema,
  asUsdCents,
  calendarYear,
  civilDate,
  idSchema,
  isoDate,
  nonBlankText,
  nonNegative,
  pct,
  planIdSchema,
  positiveUsdCentsSchema,
  usdCentsSchema,
  variants,
  wholeNumber,
  withRules,
} from './fieldKinds.ts';

/** What is wrong with a value, each as its path and message. */
function refusals(schema: z.ZodType, value: unknown): [string, string][] {
  // A successful parse has no `error`, so a sound value gives an empty list. The path `['items',
  // 0, 'name']` becomes `items.0.name`, and an issue at the root has the path ''.
  const { error } = schema.safeParse(value);
  return (error?.issues ?? []).map(({ path, message }) => [path.join('.'), message]);
}

const messages = (schema: z.ZodType, value: unknown) =>
  refusals(schema, value).map(([, message]) => message);

test.each([
  [idSchema, ['a', '   ']],
  [planIdSchema, [' a ']],
  [isoDate, ['2023-02-31']],
  [civilDate, ['2024-02-29']],
  [pct, [-99.9, 0, 999.9]],
  [nonNegative, [0, 0.001]],
  [calendarYear, [1900, 2200]],
  [usdCentsSchema, [0, 2 ** 53 - 1]],
  [positiveUsdCentsSchema, [1, 2 ** 53 - 1]],
])('a sound value passes unchanged (%#)', (schema, values) => {
  // `toBe` would notice a trimmed text: ' a ' is a valid plan id because trimming serves only the
  // test for blankness, and the id keeps its spaces.
  for (const value of values) expect(schema.parse(value)).toBe(value);
});

const BLANK = 'Identifier must not be blank';
const NO_SUCH_DAY = 'expected a real canonical civil date';
/**
 * -0 passes `min(0)`, since -0 >= 0 holds, so only a check of its own can refuse it.
 */
const NEGATIVE_ZERO = 'Amount must not be negative zero';
const FRACTION = 'Must be a whole number';

test.each<[z.ZodType, unknown, string[]]>([
  [idSchema, '', ['Too small: expected string to have >=1 characters']],
  [planIdSchema, '', [BLANK]],
  [planIdSchema, '\t\v\f \u00a0\ufeff\u2003\n\r\u2028\u2029', [BLANK]],
  [isoDate, '2023-2-3', ['expected YYYY-MM-DD']],
  [civilDate, '2023-2-3', ['expected YYYY-MM-DD', NO_SUCH_DAY]],
  [civilDate, '2023-02-31', [NO_SUCH_DAY]],
  [pct, -100, ['Too small: expected number to be >-100']],
  [pct, 1000, ['Too big: expected number to be <1000']],
  [nonNegative, -0.01, ['Too small: expected number to be >=0']],
  [calendarYear, 1899, ['Too small: expected number to be >=1900']],
  [calendarYear, 2201, ['Too big: expected number to be <=2200']],
  [calendarYear, 2000.5, [FRACTION]],
  [usdCentsSchema, -0, [NEGATIVE_ZERO]],
  [usdCentsSchema, 1.5, [FRACTION]],
  [usdCentsSchema, -1, ['Too small: expected number to be >=0']],
  [usdCentsSchema, 2 ** 53, ['Too big: expected number to be <=9007199254740991']],
  [positiveUsdCentsSchema, 0, ['Too small: expected number to be >0']],
])('a refusal says what is wrong (%#)', (schema, value, expected) => {
  // The whole list is compared, so the number and order of messages count. '2023-2-3' gets two
  // from `civilDate`, because the check for a real day runs even after the pattern has failed.
  expect(messages(schema, value)).toEqual(expected);
});

test('what marks a value as an id or an amount refuses what its schema refuses', () => {
  expect(asPersonId('ann')).toBe('ann');
  expect(() => asPersonId(' ')).toThrow(BLANK);
  expect(asUsdCents(2 ** 53 - 1)).toBe(2 ** 53 - 1);
  // Each value must fail both the quick check and the schema behind it. If the schema accepted
  // what the quick check refuses, `asUsdCents` would return the value instead of throwing. 2 ** 53
  // is whole but no longer a safe integer.
  for (const value of [-0, 1.5, -1, 2 ** 53, Number.NaN, '1', null]) {
    expect(() => asUsdCents(value)).toThrow(z.ZodError);
  }
  expect(() => asPositiveUsdCents(0)).toThrow(z.ZodError);
});

test('a provenance names its source and a real day', () => {
  const { source, asOf } = assertedFactProvenanceSchema.shape;
  expect(messages(source, ' ')).toEqual([
    'provenance.source must be non-blank after trimming; provide the asserting source',
  ]);
  expect(messages(asOf, '2023-02-31')).toEqual([
    'provenance.asOf must be a real calendar date (YYYY-MM-DD)',
  ]);
  // A text of the wrong form can also be refused as no real day, as '2023-2-3' is above, so only
  // the first message is compared.
  expect(messages(asOf, '2023')[0]).toBe('provenance.asOf must be an ISO date (YYYY-MM-DD)');
});

test('a parsed record is fresh, in field order, and holds what was given', () => {
  const schema = z.object({
    first: z.number(),
    second: z.exactOptional(z.number()),
    third: z.boolean().default(false),
    fourth: z.exactOptional(z.number().nullable()),
  });
  // Frozen, so a parse that wrote to its input would throw. The keys are out of order and one is
  // unknown, to show that the result follows the schema and drops `stray`.
  const given = Object.freeze({ fourth: null, stray: 1, first: 1 });
  expect(JSON.stringify(schema.parse(given))).toBe('{"first":1,"third":false,"fourth":null}');
  expect(Object.keys(schema.parse({ first: 1 }))).toEqual(['first', 'third']);
  // An exactly optional field may be missing, but a key that is present with the value undefined
  // is refused.
  expect(messages(schema, { first: 1, second: undefined })).toHaveLength(1);
});

describe("a record's own rules", () => {
  const amountPath = ['amount'];
  // The rule reports on every run, whatever the value, so its issue shows whether it ran. The
  // fields cover the kinds of schema whose refusals must be told apart as wrong shape or wrong
  // value.
  const item = withRules(
    z.strictObject({
      name: z.string(),
      label: nonBlankText('blank'),
      sex: z.enum(['female', 'male']),
      attested: z.literal(true),
      open: z.boolean(),
      amount: nonNegative,
      age: wholeNumber(60, 120),
      day: isoDate,
      years: z.array(calendarYear).min(1),
      byYear: z.record(z.string().regex(/^[0-9]{4}$/), nonNegative),
      basis: z.union([nonNegative, z.literal('unknown')]),
      growth: variants('mode', [
        z.object({ mode: z.literal('matched') }),
        z.object({ mode: z.literal('fixed'), annualPct: pct }),
      ]),
    }),
    (_, addIssue) => addIssue(amountPath, 'item rule'),
  );
  const document = withRules(
    z.object({
      items: withRules(z.array(item), (_, addIssue) => addIssue([], 'list rule')),
    }),
    (_, addIssue) => addIssue(['items', 0, 'name'], 'document rule'),
  );
  const sound = {
    name: '',
    label: 'x',
    sex: 'female',
    attested: true,
    open: false,
    amount: 0,
    age: 95,
    day: '2024-01-01',
    years: [2024],
    byYear: { '2024': 1 },
    basis: 'unknown',
    growth: { mode: 'matched' },
  };
  // Rules run from the inside out: the record's, then the list's, then the document's.
  const rulesOfAll = [
    ['items.0.amount', 'item rule'],
    ['items', 'list rule'],
    ['items.0.name', 'document rule'],
  ];

  test.each<[change: object, path: string, refusal: RegExp]>([
    [{ name: undefined }, 'name', /^Invalid input: expected string/],
    [{ name: null }, 'name', /^Invalid input: expected string/],
    [{ amount: '1' }, 'amount', /^Invalid input: expected number/],
    [{ open: 0 }, 'open', /^Invalid input: expected boolean/],
    [{ years: {} }, 'years', /^Invalid input: expected array/],
    [{ years: ['2024'] }, 'years.0', /^Invalid input: expected number/],
    [{ sex: 'f' }, 'sex', /^Invalid option/],
    [{ attested: false }, 'attested', /^Invalid input: expected true/],
    [{ basis: true }, 'basis', /^Invalid input$/],
    [{ growth: { mode: 'other' } }, 'growth.mode', /^Invalid input$/],
    [{ growth: {} }, 'growth.mode', /^Invalid input$/],
    [{ growth: { mode: 'fixed' } }, 'growth.annualPct', /^Invalid input: expected number/],
    [{ byYear: { '24': 1 } }, 'byYear.24', /^Invalid key/],
    [{ stray: 1 }, '', /"stray"/],
  ])('do not run over a wrong shape: %j', (change, path, refusal) => {
    const found = refusals(document, { items: [{ ...sound, ...change }] });
    // Exactly one issue means that the rules of all three levels were held back. An unknown key is
    // reported at the record itself, so its empty `path` must not leave a dot after `items.0`.
    expect(found).toEqual([[`items.0${path && `.${path}`}`, expect.stringMatching(refusal)]]);
  });

  // 95.5 belongs here because `wholeNumber` refuses a fraction through a refinement and not as a
  // wrong type. For a `basis` of -1, the number branch fails only on its bound, so the union
  // passes on that refusal and does not report itself as invalid.
  test.each<[change: object, path: string, refusal: string]>([
    [{ amount: -1 }, 'amount', 'Too small: expected number to be >=0'],
    [{ age: 121 }, 'age', 'Too big: expected number to be <=120'],
    [{ age: 95.5 }, 'age', FRACTION],
    [{ years: [] }, 'years', 'Too small: expected array to have >=1 items'],
    [{ years: [1] }, 'years.0', 'Too small: expected number to be >=1900'],
    [{ day: '1.1.24' }, 'day', 'expected YYYY-MM-DD'],
    [{ label: ' ' }, 'label', 'blank'],
    [{ basis: -1 }, 'basis', 'Too small: expected number to be >=0'],
    [
      { growth: { mode: 'fixed', annualPct: 1000 } },
      'growth.annualPct',
      'Too big: expected number to be <1000',
    ],
  ])('run over a value out of its bounds or pattern: %j', (change, path, refusal) => {
    const found = refusals(document, { items: [{ ...sound, ...change }] });
    expect(found).toEqual([[`items.0.${path}`, refusal], ...rulesOfAll]);
  });

  test('are held back only where the wrong shape lies below', () => {
    // The wrong name lies in the second record, below the list and the document, so their rules
    // are silent too. The first record is sound in shape, and its rule still runs.
    expect(refusals(document, { items: [sound, { ...sound, name: 1 }] })).toEqual([
      ['items.0.amount', 'item rule'],
      ['items.1.name', 'Invalid input: expected string, received number'],
    ]);
    expect(refusals(document, { items: [sound] })).toEqual(rulesOfAll);
    expect(messages(document, [])).toEqual(['Invalid input: expected object, received array']);
  });
});

test('an unnamed pattern is refused with the pattern', () => {
  expect(messages(z.string().regex(/^a$/), 'b')).toEqual([
    'Invalid string: must match pattern /^a$/',
  ]);
});
