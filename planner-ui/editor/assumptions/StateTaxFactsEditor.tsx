/*
 * Edits the facts that state tax returns need, with one row per calendar year, and lists what the
 * projection assumed in their absence. The rows live in the plan, while the filter, the year to
 * add and the year last added are local state. Adding a row notes its year and updates the plan,
 * so that the new row can start open and take the focus. Facts about accounts follow below the
 * rows.
 */
import { useState } from 'react';
import { formatYearRuns } from '#engine/foundation/yearLists.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { STATE_TAX_WORKSHEET_STATES } from '#engine/tax/stateTax/worksheet/stateWorksheets.ts';
import { stateTaxNotes } from '#report-model/stateTaxNotes.ts';
import { NumberField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { RecordList } from '../../kit/RecordList.tsx';
import { useSoundProjection } from '../../workspace/useSoundProjection.ts';
import { Subsection } from '../Subsection.tsx';
import { AccountFacts } from './AccountFacts.tsx';
import { YearRowEditor } from './YearRowEditor.tsx';
import { addHouseholdYearFactsRow, STATE_TAX_WORKSHEET_ANCHOR } from './yearFacts.ts';

/**
 * Rows are keyed by year, so two rows must not share one. A typed year is rounded, 2023.5 to 2024,
 * and an emptied field keeps the year it had.
 */
export function StateTaxFactsEditor() {
  const { plan, update } = usePlan();
  const [stateFilter, setStateFilter] = useState('');
  // The function runs on the first render only, so later changes to the plan do not overwrite a
  // year the user has picked.
  const [yearToAdd, setYearToAdd] = useState(() => projectionStartYear(plan, new Date()));
  // `toSorted` returns a copy, which leaves the order in the plan alone.
  const rows = plan.stateTaxFacts.householdYearFacts.toSorted((a, b) => a.year - b.year);
  // Too many rows would push the rest of the page out of sight.
  const [startsFolded] = useState(rows.length > MOST_IN_SIGHT);
  const [addedYear, setAddedYear] = useState<number | null>(null);
  const addRow = () => {
    // Also brings the list out of its fold, which is shown only while this is null. Otherwise the
    // added row would be hidden.
    setAddedYear(yearToAdd);
    update((draft) => addHouseholdYearFactsRow(draft, yearToAdd));
  };
  const list = (
    <RecordList path="stateTaxFacts.householdYearFacts">
      {rows.map((facts) => (
        <YearRowEditor
          key={facts.year}
          facts={facts}
          stateFilter={stateFilter}
          startsOpen={facts.year === addedYear}
        />
      ))}
    </RecordList>
  );

  return (
    <Subsection
      anchor={STATE_TAX_WORKSHEET_ANCHOR}
      title="State tax worksheet facts"
      hint="Optional per-year household facts some state returns need beyond federal AGI. Add a row for each tax year you want to characterize; blank fields stay unknown, and an explicit 0 stays zero. Corvanta does not copy federal AGI into state worksheet lines or pre-fill future years."
    >
      <Fields>
        <SelectField
          label="Show fields for"
          help="Filters which jurisdiction-specific controls appear below. Changing this never splits or duplicates year rows."
          options={STATE_FILTERS}
          value={stateFilter}
          onCommit={setStateFilter}
        />
        <NumberField
          label="Add tax year"
          help="One shared row per calendar year. Pick a year, then add it once."
          min={1900}
          max={2200}
          value={yearToAdd}
          onCommit={(year) => setYearToAdd(Math.round(year ?? yearToAdd))}
        />
      </Fields>
      <Button small onClick={() => addAndFocus(addRow)}>
        + Add {yearToAdd} worksheet row
      </Button>
      <TakenForGranted />
      {rows.length === 0 && <p>No annual state worksheet rows on record yet.</p>}
      {startsFolded && addedYear === null ? (
        <Fold title={`Worksheet rows for ${formatYearRuns(rows.map(({ year }) => year))}`}>
          {list}
        </Fold>
      ) : (
        list
      )}
      <AccountFacts />
    </Subsection>
  );
}

/**
 * 8 rows still lie open, while 9 start folded.
 */
const MOST_IN_SIGHT = 8;

/** Lists what the plan's state tax assumes because nobody has entered it. */
function TakenForGranted() {
  const { projection } = useSoundProjection();
  // Without a projection the notes are drawn from an empty list of years. Each text also serves as
  // a key, so the notes must differ from each other.
  const notes = stateTaxNotes(projection?.result.years ?? []);
  return notes.map((note) => (
    <Notice key={note} kind="info">
      {note}
    </Notice>
  ));
}

/**
 * The empty value matches the filter's initial state, so the editor opens on all states.
 */
const STATE_FILTERS = [
  { value: '', label: 'All supported states' },
  ...STATE_TAX_WORKSHEET_STATES.map((code) => ({ value: code, label: code })),
];
