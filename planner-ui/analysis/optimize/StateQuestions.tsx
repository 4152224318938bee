import { useState } from 'react';
import { Link } from 'react-router';
import type { StandingQuestion } from '#engine/tax/stateTax/worksheet/question.ts';
import { PENSION_SOURCE_OPTIONS } from '../../editor/accounts/pensionSources.ts';
import { EMPLOYER_PLAN_TYPES } from '../../editor/assumptions/AccountFacts.tsx';
import { NamedFields } from '../../editor/assumptions/NamedFields.tsx';
import { STATE_TAX_WORKSHEET_ANCHOR } from '../../editor/assumptions/yearFacts.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Button } from '../../kit/Button.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { useWorkspaceReadOnly } from '../../plans/PlanStoreProvider.tsx';
import { peopleUnder65 } from './openStateFacts.ts';
import {
  isAnswered,
  recordStateAnswers,
  type StateAnswers,
  USUAL_PLAN_TYPE,
  usualAnswers,
} from './stateAnswers.ts';
import {
  accountsOfUnknownBasis,
  employerPlansOfUnknownType,
  pensionsOfUnknownSource,
} from './unknownAccountFacts.ts';

interface StateQuestionsProps {
  readonly questions: readonly StandingQuestion[];
  readonly startYear: number;
  readonly onRecorded: () => void;
}

/**
 * Asks for the facts that states need once for all years. The usual answers are filled in, except
 * for the sources of pensions.
 */
export function StateQuestions({ questions, startYear, onRecorded }: StateQuestionsProps) {
  const { plan, update } = usePlan();
  const isReadOnly = useWorkspaceReadOnly();
  const [answers, setAnswers] = useState(() => usualAnswers(plan));
  const canRecord = questions.some((question) => isAnswered(question, answers));
  const record = () => {
    update((draft) => recordStateAnswers(draft, startYear, questions, answers));
    onRecorded();
  };
  return (
    <>
      {questions.map((question) => (
        <Question
          key={question.settles}
          question={question}
          startYear={startYear}
          answers={answers}
          onAnswer={(answer) => setAnswers({ ...answers, ...answer })}
        />
      ))}
      <div>
        <Button small disabled={isReadOnly || !canRecord} onClick={record}>
          Record and try again
        </Button>
      </div>
    </>
  );
}

interface QuestionProps {
  readonly question: StandingQuestion;
  readonly startYear: number;
  readonly answers: StateAnswers;
  readonly onAnswer: (answer: Partial<StateAnswers>) => void;
}

function Question({ question, startYear, answers, onAnswer }: QuestionProps) {
  const { plan } = usePlan();
  const { kind, label, settles: _, ...help } = question;
  switch (kind) {
    case 'noDependents':
      return (
        <div>
          <CheckboxField
            label={label}
            {...help}
            value={answers.hasNoDependents}
            onCommit={(hasNoDependents) => onAnswer({ hasNoDependents })}
          />
          {!answers.hasNoDependents && (
            <p>
              Their number changes over the years, so enter it{' '}
              <Link to={`/plan/${plan.id}/assumptions#${STATE_TAX_WORKSHEET_ANCHOR}`}>
                in the state tax worksheet
              </Link>
              .
            </p>
          )}
        </div>
      );
    case 'claimedAsDependent':
      return (
        <CheckboxField
          label={label}
          {...help}
          value={answers.isClaimedAsDependent}
          onCommit={(isClaimedAsDependent) => onAnswer({ isClaimedAsDependent })}
        />
      );
    case 'disabledPeople': {
      const { disabledPersonIds: disabled } = answers;
      return (
        <NamedFields name={label}>
          <Fields>
            {peopleUnder65(plan, startYear).map(({ id, name }) => (
              <CheckboxField
                key={id}
                label={name}
                value={disabled.includes(id)}
                onCommit={(isDisabled) =>
                  onAnswer({
                    disabledPersonIds: isDisabled
                      ? [...disabled, id]
                      : disabled.filter((one) => one !== id),
                  })
                }
              />
            ))}
          </Fields>
        </NamedFields>
      );
    }
    case 'taxedBefore':
      return (
        <NamedFields name={label}>
          <Fields>
            {accountsOfUnknownBasis(plan).map(({ id, name }) => (
              <MoneyField
                key={id}
                label={name}
                {...help}
                value={answers.taxedBefore[id] ?? 0}
                onCommit={(amount) =>
                  onAnswer({ taxedBefore: { ...answers.taxedBefore, [id]: amount ?? 0 } })
                }
              />
            ))}
          </Fields>
        </NamedFields>
      );
    case 'employerPlanType':
      return (
        <NamedFields name={label}>
          <Fields>
            {employerPlansOfUnknownType(plan).map(({ id, name }) => (
              <SelectField
                key={id}
                label={name}
                {...help}
                options={EMPLOYER_PLAN_TYPES}
                value={answers.employerPlanTypes[id] ?? USUAL_PLAN_TYPE}
                onCommit={(type) =>
                  onAnswer({ employerPlanTypes: { ...answers.employerPlanTypes, [id]: type } })
                }
              />
            ))}
          </Fields>
        </NamedFields>
      );
    case 'pensionSource':
      return (
        <NamedFields name={label}>
          <Fields>
            {pensionsOfUnknownSource(plan).map(({ id, name }) => (
              <SelectField
                key={id}
                label={name}
                {...help}
                placeholder="Choose…"
                options={KNOWN_SOURCES}
                value={answers.pensionSources[id] ?? ''}
                onCommit={(source) =>
                  onAnswer({ pensionSources: { ...answers.pensionSources, [id]: source } })
                }
              />
            ))}
          </Fields>
        </NamedFields>
      );
  }
}

const KNOWN_SOURCES = PENSION_SOURCE_OPTIONS.filter(
  ({ value }) => value !== 'unknownPublic' && value !== 'unknownPrivate',
);
