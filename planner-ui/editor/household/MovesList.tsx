import { removeStaleAcaContracts } from '#engine/model/acaContractRemovals.ts';
import type { Plan, StateMove } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { NumberField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Record } from '../../kit/Record.tsx';
import { RecordList } from '../../kit/RecordList.tsx';
import { US_STATES } from '../../kit/usStates.ts';
import { MONTHS } from '../../planFields/months.ts';
import { CreditDetails } from '../CreditDetails.tsx';
import { AddButtons } from '../EditorSection.tsx';
import { Subsection } from '../Subsection.tsx';

export function MovesList() {
  const { plan, update } = usePlan();
  const { stateMoves } = plan.household;
  const changeMoves = (mutator: (moves: StateMove[]) => void) =>
    update(({ household, expenses }) => {
      mutator(household.stateMoves);
      removeStaleAcaContracts(expenses.healthcare, 'householdChanged');
    });
  return (
    <Subsection
      title="Moving in retirement"
      hint="Optional. Add a relocation and the projection splits the move year by month, then uses the new state's rules afterward."
    >
      <RecordList path="household.stateMoves">
        {stateMoves.map((move, index) => (
          <MoveEditor
            // biome-ignore lint/suspicious/noArrayIndexKey: moves have no ids, and two may be alike
            key={index}
            move={move}
            index={index}
            onRemove={() => changeMoves((moves) => moves.splice(index, 1))}
          />
        ))}
      </RecordList>
      <AddButtons>
        <Button
          small
          onClick={() => addAndFocus(() => changeMoves((moves) => moves.push(newMove(plan))))}
        >
          + Add a move
        </Button>
      </AddButtons>
    </Subsection>
  );
}

function newMove(plan: Plan): StateMove {
  const { stateMoves, state } = plan.household;
  const last = stateMoves.at(-1)?.fromYear ?? projectionStartYear(plan, new Date());
  return { fromYear: last + 1, fromMonth: 7, state };
}

interface MoveEditorProps {
  readonly move: StateMove;
  readonly index: number;
  readonly onRemove: () => void;
}

function MoveEditor({ move, index, onRemove }: MoveEditorProps) {
  const { fromYear, fromMonth, state } = move;
  const stateName = US_STATES.find(({ value }) => value === state)?.label ?? state;
  const month = MONTHS.find(({ value }) => value === String(fromMonth))?.label ?? 'July';
  const set =
    (changes: Partial<StateMove>) =>
    ({ household }: Plan) => {
      const own = household.stateMoves[index];
      if (own) Object.assign(own, changes);
    };
  const title = `to ${stateName} in ${month} ${fromYear}`;
  return (
    <Record chip="Move" title={title} name={`the move ${title}`} onRemove={onRemove}>
      <CreditDetails value={JSON.stringify(move)} edit="householdChanged">
        {(change) => {
          const commit = (changes: Partial<StateMove>) =>
            change(JSON.stringify({ ...move, ...changes }), set(changes));
          return (
            <Fields>
              <NumberField
                help="The calendar year of residence in the new state. The projection allocates this year by move month."
                path={`household.stateMoves.${index}.fromYear`}
                value={fromYear}
                onCommit={(year) => commit({ fromYear: Math.round(year ?? 0) })}
              />
              <SelectField
                path={`household.stateMoves.${index}.fromMonth`}
                options={MONTHS}
                value={String(fromMonth)}
                onCommit={(value) => commit({ fromMonth: Number(value) })}
              />
              <SelectField
                path={`household.stateMoves.${index}.state`}
                options={US_STATES}
                value={state}
                onCommit={(value) => commit({ state: value })}
              />
            </Fields>
          );
        }}
      </CreditDetails>
    </Record>
  );
}
