import type { SocialSecurityIncome } from '#engine/model/plan.ts';
import { DIVORCED_MIN_MARRIAGE_YEARS } from '#engine/socialSecurity/maritalBenefits.ts';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { RecordList } from '../../kit/RecordList.tsx';
import { ordinalSuffixes } from '../../planFields/ordinalSuffixes.ts';
import { AddButtons } from '../EditorSection.tsx';
import type { SetStream } from './benefitEditing.ts';
import { FormerSpouseFields } from './FormerSpouseFields.tsx';
import { newFormerSpouse, RELATIONSHIP_KEYS, RELATIONSHIPS } from './formerSpouses.ts';

interface FormerSpousesEditorProps {
  readonly stream: SocialSecurityIncome;
  readonly streamIndex: number;
  readonly setStream: SetStream;
  readonly householdIsSingle: boolean;
}

export function FormerSpousesEditor({
  stream,
  streamIndex,
  setStream,
  householdIsSingle,
}: FormerSpousesEditorProps) {
  const spouses = stream.formerSpouses ?? [];
  const suffixes = ordinalSuffixes(spouses.map(({ relationship }) => relationship));
  return (
    <Fold title="Former spouses" isSet={spouses.length > 0}>
      <p>
        A {DIVORCED_MIN_MARRIAGE_YEARS}+ year marriage to a living ex (while you're currently
        unmarried) can pay a divorced-spousal benefit that tops your own up toward half their
        benefit; a deceased spouse or a deceased divorced ex can pay a survivor benefit. You're paid
        your own benefit plus any spousal top-up, or a survivor benefit when that is larger, so add
        any that might apply.
      </p>
      <RecordList path={`incomes.${streamIndex}.formerSpouses`}>
        {spouses.map((spouse, index) => (
          <FormerSpouseFields
            key={spouse.id}
            spouse={spouse}
            suffix={suffixes[index] ?? ''}
            path={`incomes.${streamIndex}.formerSpouses.${index}`}
            isApplied={householdIsSingle || spouse.relationship !== 'divorced'}
            onChange={(changes) =>
              setStream((own) => {
                const changed = own.formerSpouses?.find(({ id }) => id === spouse.id);
                if (changed) Object.assign(changed, changes);
              })
            }
            onRemove={() =>
              setStream((own) => {
                own.formerSpouses = own.formerSpouses?.filter(({ id }) => id !== spouse.id) ?? [];
              })
            }
          />
        ))}
      </RecordList>
      <AddButtons>
        {RELATIONSHIP_KEYS.map((relationship) => (
          <Button
            key={relationship}
            small
            onClick={() =>
              addAndFocus(() =>
                setStream((own) => {
                  own.formerSpouses = [...(own.formerSpouses ?? []), newFormerSpouse(relationship)];
                }),
              )
            }
          >
            {RELATIONSHIPS[relationship].addLabel}
          </Button>
        ))}
      </AddButtons>
    </Fold>
  );
}
