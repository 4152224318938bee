import { CheckboxField } from '#planner-ui/form/CheckboxField.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import type { Option } from '#planner-ui/kit/option.ts';
import { SegmentedSwitch } from '#planner-ui/kit/SegmentedSwitch.tsx';
import type { ReportModel } from '#report-model/reportModelTypes.ts';
import styles from './BlockChoices.module.css';
import {
  MEETING_DECISIONS,
  PACKET_BLOCK_IDS,
  PACKET_BLOCKS,
  PINNED_BLOCKS,
  unknownBlockIds,
} from './packetBlocks.ts';

/** Whom a packet is for: the client, or the firm's own records. */
export type Reader = 'client' | 'records';

interface BlockChoicesProps {
  readonly included: readonly string[];
  /** Null if the plan has no figures. */
  readonly model: ReportModel | null;
  readonly reader: Reader;
  readonly onReader: (reader: Reader) => void;
  readonly onToggle: (id: string) => void;
}

/** Chooses whom the packet is for and which blocks it contains. */
export function BlockChoices({ included, model, reader, onReader, onToggle }: BlockChoicesProps) {
  const unknown = unknownBlockIds(PACKET_BLOCK_IDS, included);
  return (
    <div>
      <div className={styles['head']}>
        <h2>What goes in</h2>
        <SegmentedSwitch label="For whom" options={READERS} value={reader} onCommit={onReader} />
      </div>
      <div className={styles['blocks']}>
        {PACKET_BLOCKS.map(({ id, label }) => (
          <CheckboxField
            key={id}
            label={isEmpty(model, id) ? `${label} (none)` : label}
            disabled={PINNED_BLOCKS.includes(id)}
            value={included.includes(id)}
            // Meeting decisions contain private notes, so ticking them turns the packet into one
            // for the records.
            onCommit={(isTicked) =>
              id === MEETING_DECISIONS ? onReader(isTicked ? 'records' : 'client') : onToggle(id)
            }
          />
        ))}
      </div>
      {unknown.length > 0 && (
        <Notice kind="warn">
          This selection comes from a newer version. It also names {unknown.join(', ')}, which this
          version keeps but cannot print.
        </Notice>
      )}
    </div>
  );
}

const READERS: readonly Option<Reader>[] = [
  { value: 'client', label: 'Client' },
  { value: 'records', label: 'Records' },
];

/** Whether the plan's figures have no data for this block. False for a plan without figures. */
function isEmpty(model: ReportModel | null, id: string): boolean {
  const block = model?.blocks[id as keyof ReportModel['blocks']];
  if (block === undefined) return false;
  return (
    block === null || Object.values(block).some((part) => Array.isArray(part) && part.length === 0)
  );
}
