import {
  bendTierForAime,
  type PiaFromEarningsInput,
  type PiaFromEarningsResult,
} from '#engine/socialSecurity/piaFromEarnings.ts';
import type { PiaAsOf } from '#engine/socialSecurity/streamPia.ts';
import {
  zeroYearReplacementGain,
  zeroYearSampleEarnings,
} from '#engine/socialSecurity/zeroYearGain.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { Fold } from '../../kit/Fold.tsx';

interface AimeExplainerProps {
  readonly detail: PiaFromEarningsResult;
  readonly input: PiaFromEarningsInput;
  readonly asOf: PiaAsOf;
}

const TIER_ASIDES = {
  '90%': ', the most valuable tier',
  '32%': '',
  '15%': ', the least valuable tier, so extra earnings add little',
} as const;

/** Explains how earnings lead to a benefit, through the average indexed monthly earnings (AIME). */
export function AimeExplainer({ detail, input, asOf }: AimeExplainerProps) {
  const { aime, computationYearCount, zeroYearsInAime, eligibilityYear } = detail;
  const { label } = bendTierForAime(aime, eligibilityYear);
  const whatIf = whatIfSentence(input, asOf);
  return (
    <Fold title="How this benefit is built: AIME & bend points">
      <p>
        Averages your top {computationYearCount} earning years (wage-indexed) into an AIME of{' '}
        {fmtMoney(aime)}/mo.
      </p>
      <p>
        {zeroYearsInAime > 0
          ? `${zeroYearsInAime} of those ${computationYearCount} years are $0. Each one pulls the average down.`
          : 'Every averaged year has earnings, no zero years dragging the average down.'}
      </p>
      <p>
        Your next dollar of AIME is credited at the {label} bend-point rate{TIER_ASIDES[label]}.
      </p>
      {whatIf && <p>{whatIf}</p>}
    </Fold>
  );
}

function whatIfSentence(input: PiaFromEarningsInput, asOf: PiaAsOf): string | null {
  const gain = zeroYearReplacementGain(input, zeroYearSampleEarnings(input) ?? 0, asOf);
  if (!gain) return null;
  const earnings = fmtMoney(gain.amount);
  const more = `${fmtMoney(gain.startYearGainMonthly)}/mo`;
  return gain.year < asOf.startYear
    ? `Had you earned about ${earnings} in ${gain.year}, one of your $0 years, your benefit would be ${more} higher in ${asOf.startYear} dollars.`
    : `Replacing your $0 year in ${gain.year} with about ${earnings} of earnings would add ${more}.`;
}
