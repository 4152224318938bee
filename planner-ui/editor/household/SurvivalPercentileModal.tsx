import { useState } from 'react';
import { CURRENT_LIFE_TABLE_EDITION } from '#engine/longevity/lifeTableEdition.ts';
import { hazardForExpectancyMultiplier } from '#engine/longevity/remainingYears.ts';
import { jointSurvivalPercentileAge, survivalPercentileAge } from '#engine/longevity/survival.ts';
import { dobYear, type Person } from '#engine/model/plan.ts';
import { possessiveOf } from '#engine/model/possessiveOf.ts';
import { DialogActions, Modal } from '../../dialogs/Modal.tsx';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Button } from '../../kit/Button.tsx';
import { toPlanningAge } from './longevityModel.ts';
import { loadLongevityAt } from './longevityStore.ts';
import styles from './SurvivalPercentileModal.module.css';

type Longevity = Person['longevity'];

interface SurvivalPercentileModalProps {
  readonly person: Person;
  /** The person's place in the household. */
  readonly personIndex: number;
  readonly partner: Person | null;
  readonly startYear: number;
  readonly onApply: (longevity: Longevity) => void;
  readonly onClose: () => void;
}

/** The chances that the user can choose, in percent. */
const CHANCES = ['10', '20', '25', '30', '40', '50'] as const;

export function SurvivalPercentileModal({
  person,
  personIndex,
  partner,
  startYear,
  onApply,
  onClose,
}: SurvivalPercentileModalProps) {
  const { plan } = usePlan();
  const [chance, setChance] = useState<(typeof CHANCES)[number]>('25');
  const [wantsJoint, setWantsJoint] = useState(partner !== null);
  const [isAdjusted, setAdjusted] = useState(false);
  const [multipliers] = useState(() => {
    const multiplierOf = (who: Person | null, index: number) =>
      who &&
      loadLongevityAt(index, { planId: plan.id, personId: who.id })?.result.appliedMultiplier;
    return {
      own: multiplierOf(person, personIndex) ?? null,
      partner: multiplierOf(partner, personIndex === 0 ? 1 : 0) ?? null,
    };
  });

  const joint = wantsJoint ? partner : null;
  const canAdjust = multipliers.own !== null || (joint !== null && multipliers.partner !== null);
  const ownMultiplier = isAdjusted ? multipliers.own : null;
  const partnerMultiplier = isAdjusted && joint ? multipliers.partner : null;
  const own = survivorOf(person, startYear, ownMultiplier);
  const pct = Number(chance);
  const found = joint
    ? jointSurvivalPercentileAge(own, survivorOf(joint, startYear, partnerMultiplier), pct)
    : survivalPercentileAge(own.age, own.sex, pct, own.hazard);
  const age = toPlanningAge(found);

  const apply = () => {
    onApply({
      planningAge: age,
      source: 'percentile',
      percentile: {
        pct,
        joint: joint !== null,
        ...(ownMultiplier !== null && { healthMultiplier: ownMultiplier }),
        ...(partnerMultiplier !== null && { partnerHealthMultiplier: partnerMultiplier }),
        tableEdition: { ...CURRENT_LIFE_TABLE_EDITION },
      },
    });
    onClose();
  };

  const { periodYear, trusteesReportYear } = CURRENT_LIFE_TABLE_EDITION;
  const averagesSexes = person.sex === 'average' || joint?.sex === 'average';
  const sentence = joint
    ? `There is a ${chance}% chance at least one of you is still alive at ${possessiveOf(person.name)} age ${age}.`
    : `${person.name} has a ${chance}% chance of reaching age ${age}.`;
  return (
    <Modal
      title={`Planning age from a survival percentile, ${person.name}`}
      width={720}
      onClose={onClose}
    >
      <p>
        Instead of guessing an age, plan to the age you have only a chosen chance of reaching.
        Probabilities come from the Social Security Administration's {periodYear} period life table
        ({trusteesReportYear} Trustees Report), the same table behind the questionnaire and the
        Monte Carlo longevity model.
        {averagesSexes &&
          ' For a person whose sex is not stated, each chance is the average of the male and female chances.'}{' '}
        The result is written as an ordinary planning age you can still edit.
      </p>
      <SelectField
        label="Chance of reaching that age"
        help="The chance that the planning age is anchored to. At 25%, there is only a 1-in-4 chance of outliving the plan: a common, prudent choice. At 50%, it is a coin flip. 10% is conservative."
        options={CHANCES.map((value) => ({ value, label: `${value}%` }))}
        value={chance}
        onCommit={setChance}
      />
      {partner && (
        <CheckboxField
          label="Either of us (joint)"
          help="The age at which there is still the chosen chance that at least one of you is alive: several years more than for either alone. It is written as this person's planning age, so that the plan reaches it; the partner's own stays as it is, since the plan always runs to the later of the two."
          value={wantsJoint}
          onCommit={setWantsJoint}
        />
      )}
      {canAdjust && (
        <CheckboxField
          label="Adjust for questionnaire answers"
          help="Applies what the saved questionnaire says of smoking, health and lifestyle to every year's chance in the table. There is something to apply once “Calculate” has been run."
          value={isAdjusted}
          onCommit={setAdjusted}
        />
      )}
      <div role="status">
        <p className={styles['age']}>Age {age}</p>
        <p>
          {sentence}
          {found !== age && ' (Clamped to the supported 60–120 planning-age range.)'}
        </p>
      </div>
      <DialogActions>
        <Button onClick={onClose}>Cancel</Button>
        <Button kind="main" onClick={apply}>
          Use age {age} as the planning age
        </Button>
      </DialogActions>
    </Modal>
  );
}

function survivorOf({ dob, sex }: Person, startYear: number, multiplier: number | null) {
  const age = startYear - dobYear(dob);
  const hazard = multiplier === null ? 1 : hazardForExpectancyMultiplier(age, sex, multiplier);
  return { age, sex, hazard };
}
