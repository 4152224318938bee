import { useMemo } from 'react';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { householdMapPreviewFromDraftJson } from '#planner-ui/household-map/householdMapPreview.ts';

/** At most this many missing facts are listed here. The household map itself lists them all. */
const HOUSEHOLD_MAP_PREVIEW_FACT_CAP = 8;

/** What the household map will ask for, once the draft is a plan. */
export function MissingMapFacts({ draftPlanJson }: { readonly draftPlanJson: string }) {
  const preview = useMemo(() => householdMapPreviewFromDraftJson(draftPlanJson), [draftPlanJson]);
  if (preview.state === 'unavailable') return <p>No map can be drawn of this draft.</p>;
  const facts = preview.facts.slice(0, HOUSEHOLD_MAP_PREVIEW_FACT_CAP);
  const more = preview.facts.length - facts.length;
  return (
    <>
      {facts.length === 0 && <p>Nothing.</p>}
      <dl>
        {facts.map(({ id, nodeLabel, fact }) => (
          <div key={id}>
            <dt>{nodeLabel}</dt>
            <dd>{fact}</dd>
          </div>
        ))}
      </dl>
      {more > 0 && <p>And {countOf(more, 'more fact')}.</p>}
    </>
  );
}
