import { useState } from 'react';
import type { PacketRecommendation } from '#archive-parser/records/firm/packetConfigRules.ts';
import { Record } from '#planner-ui/kit/Record.tsx';
import { RecordList } from '#planner-ui/kit/RecordList.tsx';
import { RemovalsCtx, type RemovedItem } from '#planner-ui/kit/removals.ts';

interface RecommendationListProps {
  readonly recommendations: readonly PacketRecommendation[];
  readonly onChange: (recommendations: readonly PacketRecommendation[]) => void;
}

/** The packet's recommendations. A removed one can be put back until the next change. */
export function RecommendationList({ recommendations, onChange }: RecommendationListProps) {
  const [last, setLast] = useState<Removal | null>(null);
  const isLatest = last?.before.length === recommendations.length + 1;
  const removals = {
    removed: isLatest ? last.item : null,
    remove: (item: RemovedItem, remove: () => void) => {
      setLast({ item, before: recommendations });
      remove();
    },
    putBack: () => last && onChange(last.before),
  };
  return (
    <RemovalsCtx value={removals}>
      <RecordList path="recommendations" startsFolded>
        {recommendations.map(({ heading, body }, index) => (
          <Record
            // biome-ignore lint/suspicious/noArrayIndexKey: two recommendations may be alike
            key={index}
            title={heading}
            onRemove={() => onChange(recommendations.toSpliced(index, 1))}
          >
            <p>{body}</p>
          </Record>
        ))}
      </RecordList>
    </RemovalsCtx>
  );
}

interface Removal {
  readonly item: RemovedItem;
  readonly before: readonly PacketRecommendation[];
}
