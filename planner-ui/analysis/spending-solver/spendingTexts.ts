import { diagnosticsWithoutUnpricedCreditSentence } from '#engine/decisions/spendingSolverDiagnostics.ts';
import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { unpricedCreditSpendingNote } from '../../explain/unpricedCreditTexts.ts';
import type { SpendingAnswer } from './spendingAnswer.ts';
import {
  type Markets,
  type SpendingFinding,
  type SpendingOdds,
  saferSpending,
} from './spendingOdds.ts';

/** The texts about a finding, in the order in which the page shows them. */
export interface SpendingVerdict {
  readonly headline: string;
  /** In how many simulated markets the amounts last, or why there is no amount. */
  readonly text: string;
  /** Further remarks, such as what is left to heirs. */
  readonly notes: readonly string[];
}

export function spendingVerdict(finding: SpendingFinding): SpendingVerdict {
  const { answer, most } = finding;
  const { acaGrossPremiumYears, plan } = answer;
  const creditNote = unpricedCreditSpendingNote(answer, most !== null, plan.expenses.healthcare);
  const notes = [
    ...(most === null ? [] : notesOnAmount(answer, most)),
    ...diagnosticsWithoutUnpricedCreditSentence(answer.diagnostics),
    ...(creditNote !== null && acaGrossPremiumYears.length > 0 ? [creditNote] : []),
  ];
  return most === null
    ? { headline: 'No amount lasts as the plan stands', text: whyNone(answer), notes }
    : { ...amountAndOdds(finding, most), notes };
}

/**
 * Names first the amount that is likely to last, if there is one, and then the highest amount for
 * steady markets.
 */
function amountAndOdds(
  finding: SpendingFinding,
  most: number,
): Pick<SpendingVerdict, 'headline' | 'text'> {
  const { odds } = finding;
  const safer = saferSpending(finding);
  const upTo = `Up to ${fmtMoney(most)} a year`;
  if (safer === null) {
    return {
      headline: `${upTo}, but only if markets stay steady`,
      text: `Markets vary: even ${odds.slice(-1).map(amountAndTimes).join('')} of them.`,
    };
  }
  if (safer.amount === most) {
    return { headline: upTo, text: `Markets vary: ${amountAndTimes(safer)} of them.` };
  }
  const ofMost = odds.find(({ amount }) => amount === most);
  return {
    headline: `About ${fmtMoney(safer.amount)} a year, or ${fmtMoney(most)} if markets stay steady`,
    text: `Markets vary: ${amountAndTimes(safer)} of them, ${fmtMoney(most)} in only ${timesIn(ofMost?.markets)}.`,
  };
}

const amountAndTimes = ({ amount, markets }: SpendingOdds): string =>
  `${fmtMoney(amount)} a year lasted in ${timesIn(markets)}`;

/** "843 of 1,000". */
export function timesIn(markets: Markets | null | undefined): string {
  if (!markets) return '…';
  const { rate, pathCount } = markets;
  return `${Math.round(rate * pathCount).toLocaleString('en-US')} of ${pathCount.toLocaleString('en-US')}`;
}

function whyNone({ zeroSpendingDepletes }: SpendingAnswer): string {
  return zeroSpendingDepletes
    ? 'The money runs out even without everyday spending. Fixed costs such as housing, healthcare, debts and taxes may be more than income and savings can pay.'
    : 'Even the least that your plan asks for is too much. Lower what it needs, or what it leaves to heirs.';
}

function notesOnAmount(answer: SpendingAnswer, most: number): string[] {
  const { estateFloorTodayDollars: floor, evidence, plan } = answer;
  const mode = plan.expenses.spendingPolicy?.mode;
  const hasGuardrails = mode === 'withdrawalRateGuardrails' || mode === 'riskBasedGuardrails';
  const estate = evidence?.endingAfterTaxEstateTodayDollars ?? 0;
  return [
    ...(hasGuardrails
      ? ['Your guardrails start from the amount that you use, and change it as markets do.']
      : []),
    ...(floor > 0
      ? [`${fmtMoney(most)} a year also leaves the ${fmtMoney(floor)} that you want to leave.`]
      : []),
    ...(floor === 0 && estate > 0
      ? [
          `In steady markets, ${fmtMoney(most)} a year leaves at least ${fmtMoneyCompact(estate)} to heirs, after tax.`,
        ]
      : []),
  ];
}
