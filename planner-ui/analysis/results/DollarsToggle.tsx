import type { DollarMode } from '#engine/projection/dollarBasis.ts';
import { SegmentedSwitch } from '../../kit/SegmentedSwitch.tsx';

interface DollarsToggleProps {
  readonly value: DollarMode;
  readonly onChange: (mode: DollarMode) => void;
  /** Names the dollars of the plan's first year: "Today's", "2026". */
  readonly startYearLabel: string;
}

export function DollarsToggle({ value, onChange, startYearLabel }: DollarsToggleProps) {
  return (
    <SegmentedSwitch
      label="Dollar display"
      options={[
        { value: 'today', label: `${startYearLabel} $` },
        { value: 'nominal', label: 'Nominal $' },
      ]}
      value={value}
      onCommit={onChange}
    />
  );
}
