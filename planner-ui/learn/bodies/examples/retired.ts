import { fmtMoney } from '#report-model/moneyFormats.ts';
import figures from '../../exampleFigures.json' with { type: 'json' };
import type { ExampleText } from './exampleText.ts';
import { outcomeTable } from './outcomeTable.ts';

const {
  'annuity-purchases-estate': annuities,
  'bracket-fill-roth': converted,
  'brokerage-no-hsa': brokerage,
  'example-couple': couple,
  'fixed-target-spending': fixedBudget,
  'glidepath-allocation': glidepath,
  'guardrails-flex-goals': guardrails,
  'hsa-property-depth': hsa,
  'moving-state-tax': move,
  'no-annuity-brokerage': noAnnuities,
  'rmd-irmaa': dana,
  'static-allocation-control': oneReturn,
  'survivor-years': survivor,
  'under-saved-single': modest,
} = figures;
const kept = converted.variants['without-conversions'];
const { '2038': together, '2039': alone } = survivor.years;

const budgetComparison = outcomeTable({ Fixed: fixedBudget, 'With guardrails': guardrails });
const annuityComparison = outcomeTable({
  'Without annuities': noAnnuities,
  'With two annuities': annuities,
});
const returnComparison = outcomeTable({ 'One return': oneReturn, 'Growing cautious': glidepath });
const medicalComparison = outcomeTable({ 'Brokerage account': brokerage, HSA: hsa });

/** Households that have retired, or are about to. */
export const RETIRED: Readonly<Record<string, ExampleText>> = {
  'example-couple': {
    summary: 'This is the fullest of the examples. Most kinds of accounts and income appear in it.',
    more: 'Begin with Results and follow one year at a time. Pay ends first, then savings carry the spending, and later Social Security takes over a part. Sam claims at 67 and Alex waits until 70, so that the larger benefit is as large as it can be for the one who lives longer.',
    extraBlocks: [
      outcomeTable({
        'As planned': couple,
        'Social Security cut': couple.variants['ss-cut'],
        'Spending 15% more': couple.variants['spend-more'],
        'Without conversions': couple.variants['without-conversions'],
      }),
    ],
  },
  'under-saved-single': {
    summary: 'The money lasts for many years, and not for all of them.',
    more: `In this plan it lasts ${modest.moneyLasts}. From then on, Jordan lives on Social Security and what little other income there is. That is the answer to look for first, before any question about taxes or investments.

Three things can move it: spending less, working longer, or claiming Social Security later. Each costs something now. Try them one by one, then together.`,
  },
  'moving-state-tax': {
    summary: 'Only the state changes. Pay, spending and savings stay as they are.',
    more: `State tax begins in the middle of a year here. The planner splits that year, so each state taxes its own months.

Tax is only one side of a move. The price of a house, insurance and the distance to your family can weigh more. Enter those in Spending before you compare.`,
    extraBlocks: [
      outcomeTable({
        'Moving in three years': move,
        'Staying in Florida': move.variants['stay-fl'],
        'Moving sooner': move.variants['move-ky'],
      }),
    ],
  },
  'fixed-target-spending': {
    summary: 'This is the control case: the same budget every year, whatever happens.',
    more: 'A fixed budget is easy to live with, until the savings are gone. [The paired example](/learn/example-guardrails-flex-goals) begins with the same money and cuts back early.',
    extraBlocks: [budgetComparison],
  },
  'guardrails-flex-goals': {
    summary: 'Riley decides now what can wait, and need not decide in a bad year.',
    more: `A budget in two parts is the heart of it. What is essential is never cut. The rest depends on how much is left.

The price is plain: some years are leaner, and a wish may come late or never. [The paired example](/learn/example-fixed-target-spending) cuts nothing, however little is left.`,
    extraBlocks: [budgetComparison],
  },
  'static-allocation-control': {
    summary: 'This is the control case: one return for every account and every year.',
    more: 'One figure is enough for a first look. It cannot show what a calmer mix costs in good years and saves in bad ones. [The paired example](/learn/example-glidepath-allocation) tells the planner what each account is invested in.',
    extraBlocks: [returnComparison],
  },
  'glidepath-allocation': {
    summary: 'Two accounts hold more bonds and fewer stocks as Morgan grows older.',
    more: 'The planner works out a return for each account from what it holds. As the mix changes, so does the return. With steady markets, more stocks always look better. Run Monte Carlo as well, which shows the bad years that bonds are there for.',
    extraBlocks: [returnComparison],
  },
  'no-annuity-brokerage': {
    summary: 'This is the control case: all savings stay invested and within reach.',
    more: 'Without annuities, Jordan and Taylor can spend more in one year and less in the next, and leave what is left to their heirs. What they lack is a payment that comes however long they live. [The paired example](/learn/example-annuity-purchases-estate) buys two.',
    extraBlocks: [annuityComparison],
  },
  'annuity-purchases-estate': {
    summary: 'Part of the savings becomes income that cannot run out.',
    more: 'An annuity pays best for those who live long. Whoever dies early has paid for others. So look at the last years of the plan, not only at what is left at the end: the comparison below ends at one age, and your life may not.',
    extraBlocks: [annuityComparison],
  },
  'brokerage-no-hsa': {
    summary: 'This is the control case: money for medical costs is in an ordinary account.',
    more: 'Nothing ties this money to medical bills, and nothing makes it untaxed. [The paired example](/learn/example-hsa-property-depth) uses a health savings account. The tax of the two does not compare the accounts alone: that plan also converts money from a traditional IRA, and pays the tax on it early.',
    extraBlocks: [medicalComparison],
  },
  'hsa-property-depth': {
    summary: 'An HSA, a house for sale and an IRA with after-tax money, in one plan.',
    more: 'The sale of the house carries the plan for years. Much of the gain on a home that you have lived in is not taxed. The care that is planned from 82 on costs far more than the savings can pay by then, so look at the years in which the money runs short.',
    extraBlocks: [medicalComparison],
  },
  'bracket-fill-roth': {
    summary: 'Nearly all of the traditional IRAs is moved within a few years.',
    more: `The conversions cost tax before they save any. Lifetime tax is ${fmtMoney(converted.lifetimeTax)} with them and ${fmtMoney(kept.lifetimeTax)} without. What the heirs keep after their own tax, in the dollars of the last year, is ${fmtMoney(converted.afterTaxEstate)} with them and ${fmtMoney(kept.afterTaxEstate)} without.

The plan converts up to the top of the 22% bracket, measured before the withdrawals of the year. Those come on top, so the income of these years ends far higher. It also raises [what Medicare costs two years later](/learn/irmaa-two-year-lookback).`,
    extraBlocks: [outcomeTable({ 'With conversions': converted, 'Without them': kept })],
  },
  'rmd-irmaa': {
    summary: 'Dana must take out more each year than the year before, needed or not.',
    more: `The first required withdrawal is ${fmtMoney(dana.years['2026'].requiredWithdrawals)}. Eight years later it is ${fmtMoney(dana.years['2034'].requiredWithdrawals)}, and the Medicare surcharge of that year is ${fmtMoney(dana.years['2034'].irmaaSurcharge)}. The income of 2032 decided it.

Gifts from the IRA to charity count toward the required withdrawal and are never income. They help only those who want to give anyway. [More on such gifts](/learn/qcds-qualified-charitable-distributions).`,
  },
  'survivor-years': {
    summary: 'One death ends a benefit and half a pension. Most of the bills go on.',
    more: `The lost income hurts more than the tax. In 2038, the last year together, ${fmtMoney(together.income)} come in. In 2039 it is ${fmtMoney(alone.income)}. The tax goes from ${fmtMoney(together.taxAndPenalties)} to ${fmtMoney(alone.taxAndPenalties)}: a single person's rates are higher, but much less is left to tax.

For couples with larger savings it is often the other way round: the income stays, and is taxed at a single person's rates. [More on the widow's penalty](/learn/widows-penalty-and-survivor-brackets).`,
  },
  'ltc-shock': {
    summary: 'All savings are in cash, and nothing else comes in.',
    more: 'The savings are gone long before the care begins. That is the real lesson: a plan that barely pays for daily life has nothing left for care. An insurance policy pays a part, but it cannot carry the rest. Give Quinn a Social Security benefit and lower spending, and the years of care become a question that can be answered.',
  },
  'inherited-ira-beneficiary': {
    summary: 'Two accounts from one person, with different facts on file.',
    more: 'How fast an inherited IRA must be emptied depends on who inherits, how old they are and whether the owner had begun with required withdrawals. A spouse has the most choices. Where facts are missing, the planner says so and estimates. [The rules for other heirs](/learn/inherited-ira-10-year-rule) are stricter.',
  },
};
