import { dobYear } from '#engine/model/plan.ts';
import { dobOfRecord } from '#engine/socialSecurity/claimingArithmetic.ts';
import { ssdiSchedule } from '#engine/socialSecurity/disability.ts';
import { NumberField } from '../../form/NumberField.tsx';
import { SelectField } from '../../form/SelectField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { MONTHS } from '../../planFields/months.ts';
import type { BenefitEditing } from './benefitEditing.ts';
import { useLastSet } from './useLastSet.ts';

const DISABILITY_ONSET_MONTH_OPTIONS = [{ value: 'unknown', label: 'Not sure' }, ...MONTHS];

export function DisabilityFold({ person, stream, streamIndex, setStream }: BenefitEditing) {
  const { disability } = stream;
  const lastDisability = useLastSet(disability);
  const path = `incomes.${streamIndex}.disability`;
  const isUnpaid = disability && ssdiSchedule(dobOfRecord(person), disability) === null;
  return (
    <Fold title="Disability" isSet={disability !== undefined}>
      <Fields>
        <NumberField
          path={`${path}.onsetAge`}
          valueOffset={dobYear(person.dob)}
          allowNull
          value={disability?.onsetAge ?? null}
          onCommit={(entry) =>
            setStream((own) => {
              if (entry === null) delete own.disability;
              else own.disability = { ...lastDisability, onsetAge: Math.round(entry) };
            })
          }
        />
        {disability && (
          <SelectField
            path={`${path}.onsetMonth`}
            options={DISABILITY_ONSET_MONTH_OPTIONS}
            value={String(disability.onsetMonth ?? 'unknown')}
            onCommit={(month) =>
              setStream((own) => {
                if (!own.disability) return;
                if (month === 'unknown') delete own.disability.onsetMonth;
                else own.disability.onsetMonth = Number(month);
              })
            }
          />
        )}
      </Fields>
      <div role="status">
        {isUnpaid && (
          <Notice kind="warn">
            Too close to full retirement age: no disability benefit is paid.
          </Notice>
        )}
      </div>
    </Fold>
  );
}
