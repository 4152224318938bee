import { yearSpans } from '#engine/foundation/yearLists.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { BadYears, MarkedYear } from '../../charts/YearMarks.tsx';
import { hardestYear } from './notableYears.ts';
import { isShortToEnd, shortYears } from './shortYears.ts';

/** Marks in a chart the years with a shortfall or, if there are none, the hardest year. */
export function NamedYear({ view }: { readonly view: PlanProjection }) {
  const short = shortYears(view);
  const [first] = short;
  if (first !== undefined) {
    const runsOut = isShortToEnd(short, view.result.endYear);
    const whatHappens = runsOut ? 'the money runs out' : 'the money is short';
    return (
      <>
        {yearSpans(short).map((span) => (
          <BadYears key={span.first} from={span.first} to={span.last} />
        ))}
        <MarkedYear year={first} label={`${first}: ${whatHappens}`} />
      </>
    );
  }
  const hardest = hardestYear(view)?.year.year;
  return hardest !== undefined && <MarkedYear year={hardest} label={`${hardest}: hardest year`} />;
}
