import type { JsonRecord } from '../foundation/jsonValues.ts';
import type { Plan } from '../model/planSchema.ts';
import {
  type ImportedAccountType,
  mapProjectionLabAccountType,
  namesEmployerPlan,
} from './accountTypeKeywords.ts';
import { roundedDollars } from './dollarTexts.ts';
import {
  ASSUMED_DEBT_INTEREST_PCT,
  accountLocator,
  draftAccount,
  type ImportedAccount,
} from './draftAccount.ts';
import { assumedItem, type ImportReviewLine, skippedItem, unmappedItem } from './importReview.ts';
import type { ExportedRecord } from './projectionLabExport.ts';
import { firstDollarsKeyed, firstString } from './projectionLabReaders.ts';

/**
 * Puts an exported account into the plan if it can be read. Returns what was taken, assumed or left
 * out.
 */
export function draftProjectionLabAccount(
  { household, accounts }: Plan,
  { record, path }: ExportedRecord,
  newId: () => string,
): ImportReviewLine[] {
  const name = firstString(record, 'name', 'label') ?? 'Imported account';
  const typeText = firstString(record, 'type', 'accountType', 'category') ?? '';
  const balance = firstDollarsKeyed(record, 'balance', 'value', 'currentBalance', 'amount');
  const locator = { kind: 'jsonPath', path } as const;
  const at = (key: string) => ({ kind: 'jsonPath', path: `${path}.${key}` }) as const;
  if (!balance) return [skippedItem(name, 'Account had no readable balance.', locator)];
  const amountText = roundedDollars(balance.value);
  const type = mapProjectionLabAccountType(typeText, name);
  if (type === null) {
    return [
      unmappedItem(
        `${name} (${typeText || 'unknown type'}, ${amountText})`,
        'Account type has no Corvanta equivalent mapping. Add it by hand on the Accounts screen.',
        locator,
      ),
    ];
  }
  const target = `accounts[${accounts.length}]`;
  const details = detailsOf(type, record, { name, path, target });
  accounts.push(
    draftAccount(type, {
      id: newId(),
      name,
      amount: balance.value,
      personId: household.people[0]?.id ?? '',
      isEmployerPlan: namesEmployerPlan(`${typeText} ${name}`),
      ...details.facts,
    }),
  );
  return [
    ...details.lines,
    {
      status: 'mapped',
      source: `${name} (${typeText || 'type from name'})`,
      detail: `Imported as a ${type} account with a ${amountText} balance.`,
      locator: accountLocator(
        at(balance.key),
        details.keys.map((key) => ({ word: key, locator: at(key) })),
      ),
      confidence: mapProjectionLabAccountType(typeText, '') === type ? 'exact' : 'assumed',
      target,
    },
  ];
}

/** Facts that only some types of account have. */
interface AccountDetails {
  readonly facts: Pick<Partial<ImportedAccount>, 'costBasis' | 'interestPct' | 'monthlyPayment'>;
  /** The names of the exported values that `facts` contains unchanged. */
  readonly keys: readonly string[];
  readonly lines: readonly ImportReviewLine[];
}

interface Place {
  readonly name: string;
  readonly path: string;
  readonly target: string;
}

function detailsOf(type: ImportedAccountType, record: JsonRecord, place: Place): AccountDetails {
  if (type === 'taxable') return costBasisOf(record, place);
  if (type === 'debt') return debtTermsOf(record, place);
  return { facts: {}, keys: [], lines: [] };
}

function costBasisOf(record: JsonRecord, { name, path, target }: Place): AccountDetails {
  const basis = firstDollarsKeyed(record, 'costBasis', 'basis');
  if (basis) return { facts: { costBasis: basis.value }, keys: [basis.key], lines: [] };
  const line = assumedItem(
    name,
    'No cost basis in the export, basis was set equal to the balance (no unrealized gain). Correct it on the Accounts screen.',
    { kind: 'jsonPath', path },
    `${target}.costBasis`,
  );
  return { facts: {}, keys: [], lines: [line] };
}

function debtTermsOf(record: JsonRecord, place: Place): AccountDetails {
  const interest = interestOf(record['interestRate'], place);
  const payment = firstDollarsKeyed(record, 'payment', 'monthlyPayment');
  const noPayment = assumedItem(
    place.name,
    'No monthly payment in the export. Set the real payment on the Accounts screen.',
    { kind: 'none', note: 'no monthly payment in the export' },
    `${place.target}.monthlyPayment`,
  );
  return {
    facts: { interestPct: interest.pct, monthlyPayment: payment?.value },
    keys: [...(payment ? [payment.key] : []), ...(interest.line ? [] : ['interestRate'])],
    lines: [...(interest.line ? [interest.line] : []), ...(payment ? [] : [noPayment])],
  };
}

/** The interest rate of a debt, with a review line unless the export states it as a percentage. */
function interestOf(
  rate: unknown,
  { name, path, target }: Place,
): { readonly pct: number; readonly line?: ImportReviewLine } {
  const place = `${target}.interestPct`;
  if (typeof rate !== 'number' || rate < 0 || rate >= 100) {
    const detail = `No readable interest rate in the export, ${ASSUMED_DEBT_INTEREST_PCT}% was assumed. Set the real rate on the Accounts screen.`;
    const locator = { kind: 'none', note: 'no readable interest rate in the export' } as const;
    return {
      pct: ASSUMED_DEBT_INTEREST_PCT,
      line: assumedItem(name, detail, locator, place),
    };
  }
  if (rate === 0 || rate >= 1) return { pct: rate };
  const pct = Math.round(rate * 1_000_000) / 10_000;
  return {
    pct,
    line: {
      status: 'defaulted',
      source: name,
      detail: `The export's interest rate of ${rate} looked like a fraction, imported as ${pct}%. Check it on the Accounts screen.`,
      locator: { kind: 'jsonPath', path: `${path}.interestRate` },
      confidence: 'derived',
      target: place,
    },
  };
}
