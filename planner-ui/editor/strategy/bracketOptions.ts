import { publishedBracketRatesPct } from '#engine/params/bracketRates.ts';
import type { Option } from '../../kit/option.ts';

/**
 * The federal brackets that income can fill in a year. If the stored rate is not among them, it is
 * offered too, so that the field can show it.
 */
export function bracketOptions(year: number, current: number | null): readonly Option<string>[] {
  const published = publishedBracketRatesPct(year);
  // The top bracket has no upper end to fill up to.
  const fillable = published.slice(0, -1);
  const options = fillable.map((rate) => ({ value: String(rate), label: `${rate}%` }));
  if (current === null || fillable.includes(current)) return options;
  const remark = published.includes(current)
    ? 'top bracket; nothing above it to fill'
    : 'not a published rate';
  return [...options, { value: String(current), label: `${current}% (${remark})` }];
}
