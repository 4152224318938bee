import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { Person } from '#engine/model/plan.ts';
import { possessiveOf } from '#engine/model/possessiveOf.ts';
import { DialogActions, Modal } from '../../dialogs/Modal.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import type { Option } from '../../kit/option.ts';
import styles from './LongevityModal.module.css';
import {
  computeLongevity,
  DEFAULT_ANSWERS,
  type LongevityAnswers,
  questionnairePlanningAge,
} from './longevityModel.ts';
import { LONGEVITY_STEPS } from './longevitySteps.ts';
import {
  type LongevitySubject,
  loadLongevityAt,
  saveLongevity,
  saveLongevityPartner,
} from './longevityStore.ts';

interface LongevityModalProps {
  readonly person: Person;
  /** The person's place in the household. */
  readonly personIndex: number;
  readonly onApply: (planningAge: number) => void;
  readonly onClose: () => void;
}

export function LongevityModal({ person, personIndex, onApply, onClose }: LongevityModalProps) {
  const { plan } = usePlan();
  const subject = { planId: plan.id, personId: person.id };
  const complete = () => {
    const record = loadLongevityAt(personIndex, subject);
    if (record) onApply(questionnairePlanningAge(record.result));
    onClose();
  };
  return (
    <Modal title={`Estimate planning age: ${person.name}`} width={720} onClose={onClose}>
      <p>
        A short questionnaire combining a Social Security period life table with conservative
        lifestyle adjustments. The result becomes {possessiveOf(person.name)} planning age; you can
        still override it afterwards.
      </p>
      <LongevityWizard
        initialAnswers={{ ...DEFAULT_ANSWERS, age: ageToday(person.dob), sex: person.sex }}
        subject={subject}
        storageTarget={personIndex === 0 ? 'primary' : 'partner'}
        onComplete={complete}
      />
    </Modal>
  );
}

function ageToday(dob: string): number {
  const now = new Date();
  const [year = 0, month = 1, day = 1] = dob.split('-').map(Number);
  const isBeforeBirthday =
    now.getMonth() + 1 < month || (now.getMonth() + 1 === month && now.getDate() < day);
  return Math.max(0, now.getFullYear() - year - (isBeforeBirthday ? 1 : 0));
}

interface LongevityWizardProps {
  readonly initialAnswers: LongevityAnswers;
  readonly subject: LongevitySubject;
  readonly storageTarget?: 'primary' | 'partner';
  /** Called when the answers are stored. */
  readonly onComplete: () => void;
}

export function LongevityWizard({
  initialAnswers,
  subject,
  storageTarget = 'primary',
  onComplete,
}: LongevityWizardProps) {
  const [answers, setAnswers] = useState(initialAnswers);
  const [at, setAt] = useState(0);
  const step = LONGEVITY_STEPS[at] ?? LONGEVITY_STEPS[0];
  const isLast = at === LONGEVITY_STEPS.length - 1;
  const form = useRef<HTMLFormElement>(null);
  const isAgeUsable = answers.age >= 18 && answers.age <= 110;

  // Moves the focus to the new question, so that the user can answer it at once.
  const goTo = (next: number) => {
    flushSync(() => setAt(next));
    form.current?.querySelector<HTMLElement>('input:checked, input[type="number"]')?.focus();
  };
  const finish = () => {
    const record = {
      version: 1,
      answers,
      result: computeLongevity(answers),
      updatedAt: new Date().toISOString(),
      subject,
    } as const;
    if (storageTarget === 'partner') saveLongevityPartner(record);
    else saveLongevity(record);
    onComplete();
  };

  return (
    <form
      ref={form}
      onSubmit={(event) => {
        event.preventDefault();
        if (isLast) finish();
        else goTo(at + 1);
      }}
    >
      <p className={styles['progress']}>
        Step {at + 1} of {LONGEVITY_STEPS.length}
      </p>
      <fieldset className={styles['step']}>
        <legend>{step.title}</legend>
        {step.hint && <p>{step.hint}</p>}
        {step.id === 'age' ? (
          <NumberField
            label="Age (whole years)"
            value={answers.age}
            onCommit={(age) => setAnswers({ ...answers, age: Math.trunc(age ?? 0) })}
          />
        ) : (
          <RadioRow
            name={step.id}
            value={String(answers[step.answer])}
            options={step.options}
            onChange={(value) => setAnswers({ ...answers, [step.answer]: value })}
          />
        )}
      </fieldset>
      <DialogActions>
        <Button disabled={at === 0} onClick={() => goTo(at - 1)}>
          Back
        </Button>
        <Button
          kind="main"
          type="submit"
          disabled={step.id === 'age' && !isAgeUsable}
          onClick={(event) => {
            // The second press of a double click would answer a question that nobody has read.
            if (event.detail > 1) event.preventDefault();
          }}
        >
          {isLast ? 'See results' : 'Next'}
        </Button>
      </DialogActions>
    </form>
  );
}

interface RadioRowProps {
  readonly name: string;
  readonly value: string;
  readonly options: readonly Option<string>[];
  readonly onChange: (value: string) => void;
}

export function RadioRow({ name, value, options, onChange }: RadioRowProps) {
  return (
    <div role="radiogroup" aria-label={name} className={styles['choices']}>
      {options.map((option) => (
        <label key={option.value}>
          <input
            type="radio"
            name={name}
            checked={option.value === value}
            onChange={() => onChange(option.value)}
          />
          {option.label}
        </label>
      ))}
    </div>
  );
}
