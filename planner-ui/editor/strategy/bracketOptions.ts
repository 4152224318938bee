import { publishedBracketRatesPct } from '#engine/params/bracketRates.ts';
import type { Option } from '../../kit/option.ts';

/**
 * The federal brackets that income can fill in a year. A stored rate that is none of them stays on
 * offer, so that the choice shows what the plan holds.
 */
export function bracketOptions(year: number, current: number | null): readonly Option<string>[] {
  const published = publishedBracketRatesPct(year);
  // Nothing lies above the top bracket.
  const fillable = published.slice(0, -1);
  const options = fillable.map((rate) => ({ value: String(rate), label: `${rate}%` }));
  if (current === null || fillable.includes(current)) return options;
  const remark = published.includes(current)
    ? 'top bracket; nothing above it to fill'
    : 'not a published rate';
  return [...options, { value: String(current), label: `${current}% (${remark})` }];
}
