import { useMemo, useRef, useState } from 'react';
import type { ReviewQueueItemSummary } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import { formatUpdated } from '#planner-ui/explain/times.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { FilterSelect } from '#planner-ui/kit/FilterSelect.tsx';
import type { Option } from '#planner-ui/kit/option.ts';
import { SearchField } from '#planner-ui/kit/SearchField.tsx';
import { SearchSelect } from '#planner-ui/kit/SearchSelect.tsx';
import styles from './ReviewQueue.module.css';
import { isBrowserAutofillReplacement, type ReviewQueueFilters } from './reviewQueueFilters.ts';
import {
  CONFIDENCE_LABELS,
  detectorLabel,
  STATUS_LABELS,
  VALIDITY_LABELS,
} from './reviewQueueTexts.ts';

interface ReviewQueueFilterBarProps {
  readonly items: readonly ReviewQueueItemSummary[];
  readonly filters: ReviewQueueFilters;
  readonly onChange: (filters: ReviewQueueFilters) => void;
}

export function ReviewQueueFilterBar({ items, filters, onChange }: ReviewQueueFilterBarProps) {
  const search = useRef<HTMLInputElement>(null);
  const [showsMore, setShowsMore] = useState(false);
  const set = (changes: Partial<ReviewQueueFilters>) => onChange({ ...filters, ...changes });
  return (
    <fieldset className={styles['filters']} aria-label="Filters">
      <div>
        <SearchField
          ref={search}
          small
          label="Client"
          hint="Client"
          text={filters.clientText}
          onChange={(clientText, event) => {
            if (!isBrowserAutofillReplacement(event, filters.clientText, clientText)) {
              set({ clientText });
            }
          }}
        />
        <FilterSelect
          label="Status"
          options={optionsOf('Any status', STATUS_LABELS)}
          value={filters.workflowStatus}
          onCommit={(workflowStatus) => set({ workflowStatus })}
        />
        <FilterSelect
          label="Urgency"
          options={optionsOf('Any urgency', URGENCIES)}
          value={filters.urgency}
          onCommit={(urgency) => set({ urgency })}
        />
        <FilterSelect
          label="Review date"
          options={optionsOf('Any review date', REVIEW_DATES)}
          value={filters.reviewDate}
          onCommit={(reviewDate) => set({ reviewDate })}
        />
        <Button
          kind="quiet"
          small
          aria-expanded={showsMore}
          onClick={() => setShowsMore(!showsMore)}
        >
          {showsMore ? 'Fewer filters' : 'More filters'}
        </Button>
      </div>
      {filters.reviewDate === 'range' && (
        <div>
          <DayInput
            label="From"
            value={filters.reviewDateStart}
            onChange={(reviewDateStart) => set({ reviewDateStart })}
          />
          <DayInput
            label="To"
            value={filters.reviewDateEnd}
            onChange={(reviewDateEnd) => set({ reviewDateEnd })}
          />
        </div>
      )}
      {showsMore && <RarerFilters items={items} filters={filters} set={set} />}
    </fieldset>
  );
}

interface RarerFiltersProps {
  readonly items: readonly ReviewQueueItemSummary[];
  readonly filters: ReviewQueueFilters;
  readonly set: (changes: Partial<ReviewQueueFilters>) => void;
}

function RarerFilters({ items, filters, set }: RarerFiltersProps) {
  const detectors = useMemo(
    () => [...new Set(items.flatMap(({ detectorId }) => detectorId || []))].sort(),
    [items],
  );
  const sessions = useMemo(() => {
    const begun = new Map<string, string>();
    for (const { sessionId, screenedAtIso } of items) {
      const known = begun.get(sessionId);
      if (screenedAtIso && (!known || screenedAtIso < known)) begun.set(sessionId, screenedAtIso);
      else if (!known) begun.set(sessionId, '');
    }
    return [...begun].sort(([, a], [, b]) => (a < b ? 1 : -1));
  }, [items]);
  return (
    <div>
      <FilterSelect
        label="Kind of finding"
        options={[
          { value: '', label: 'Any finding' },
          ...detectors.map((id) => ({ value: id, label: detectorLabel(id) })),
        ]}
        value={filters.detector}
        onCommit={(detector) => set({ detector })}
      />
      <FilterSelect
        label="Confidence"
        options={optionsOf('Any confidence', CONFIDENCE_LABELS)}
        value={filters.confidence}
        onCommit={(confidence) => set({ confidence })}
      />
      <FilterSelect
        label="Snoozed"
        options={optionsOf('Snoozed or not', SNOOZED)}
        value={filters.snoozed}
        onCommit={(snoozed) => set({ snoozed })}
      />
      <FilterSelect
        label="Whether it still holds"
        options={optionsOf('Current or not', VALIDITY_LABELS)}
        value={filters.validity}
        onCommit={(validity) => set({ validity })}
      />
      <SearchSelect
        label="Scan"
        options={[
          { value: '', label: 'Any scan' },
          ...sessions.map(([id, at]) => ({ value: id, label: formatUpdated(at) || id })),
        ]}
        value={filters.sessionId}
        onCommit={(sessionId) => set({ sessionId })}
      />
    </div>
  );
}

const URGENCIES = { urgent: 'Urgent', attention: 'Attention', info: 'Info' } as const;
const REVIEW_DATES = { overdue: 'Overdue', today: 'Today', range: 'From … to …' } as const;
const SNOOZED = { snoozed: 'Snoozed', 'not-snoozed': 'Not snoozed' } as const;

function optionsOf<Value extends string>(
  all: string,
  labels: Readonly<Record<Value, string>>,
): readonly Option<Value | 'all'>[] {
  const values = Object.keys(labels) as Value[];
  return [
    { value: 'all', label: all },
    ...values.map((value) => ({ value, label: labels[value] })),
  ];
}

interface DayInputProps {
  readonly label: string;
  readonly value: string;
  readonly onChange: (day: string) => void;
}

function DayInput({ label, value, onChange }: DayInputProps) {
  return (
    <label>
      {label}
      <input type="date" value={value} onChange={({ target }) => onChange(target.value)} />
    </label>
  );
}
