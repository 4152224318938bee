import { useMemo, useState } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Button } from '../../kit/Button.tsx';
import { Card } from '../../kit/Card.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { useWorkspaceReadOnly } from '../../plans/PlanStoreProvider.tsx';
import { useAfterPaint } from '../../workspace/useAfterPaint.ts';
import styles from './AddScenario.module.css';
import { addScenario } from './addScenario.ts';
import { fieldName } from './fieldName.ts';
import { LeverFieldControl } from './LeverFieldControl.tsx';
import { leverFields } from './leverFields.ts';
import {
  defaultLeverParams,
  type LeverParameters,
  rebaseYearRelativeParams,
} from './leverParameters.ts';
import { leverRequest } from './leverRequest.ts';
import { buildScenarioLever } from './levers/buildScenarioLever.ts';
import { SCENARIO_LEVER_DEFINITIONS, type ScenarioLeverId } from './levers/definitions.ts';
import type { ScenarioLeverResult } from './levers/finish.ts';
import type { ScenarioLeverContext } from './levers/leverBuild.ts';
import { scenarioPatchSignature } from './scenarioNames.ts';

const LEVERS = SCENARIO_LEVER_DEFINITIONS.map(({ id, label }) => ({ value: id, label }));

interface AddScenarioProps {
  readonly plan: Plan;
  readonly startYear: number;
  readonly onAdded: (scenarioId: string) => void;
}

/** Adds a variant of the plan with one change, and shows beforehand which fields that affects. */
export function AddScenario({ plan, startYear, onAdded }: AddScenarioProps) {
  const { plan: openPlan, update } = usePlan();
  const isReadOnly = useWorkspaceReadOnly();
  const [lever, setLever] = useState(() => firstLeverFor(plan, startYear));
  const [params, changeParams] = useLeverParams(startYear);
  const [refusal, setRefusal] = useState<string | null>(null);

  const request = useMemo(() => leverRequest(lever, params, plan), [lever, params, plan]);
  // Follows `request` with a short delay, so that a typed figure appears before its effect is
  // worked out.
  const asked = useAfterPaint(request);
  const preview = useMemo(
    () => buildScenarioLever(plan, asked, previewContext(startYear)),
    [plan, asked, startYear],
  );

  const add = () => {
    // `plan` follows the open plan with a delay. After two quick presses it would not contain yet
    // what the first one added.
    const built = buildScenarioLever(openPlan, request, {
      startYear,
      createdAtIso: new Date().toISOString(),
      createId: () => crypto.randomUUID(),
    });
    const same = built.ok && sameScenario(openPlan, built);
    if (!built.ok) setRefusal(built.issues.join(' '));
    else if (same) setRefusal(`This scenario is already in the list as "${same.name}".`);
    else {
      setRefusal(null);
      update((draft) => onAdded(addScenario(draft, { name: built.name, patch: built.patch })));
    }
  };

  return (
    <Card
      title="Add a scenario"
      hint="Use a fast lever to create a reversible proposal. The exact modeled fields are shown before you add it."
    >
      <fieldset className={styles['form']} disabled={isReadOnly}>
        <div className={styles['lever']}>
          <SelectField label="What if…" options={LEVERS} value={lever} onCommit={setLever} />
        </div>
        <Fields>
          {leverFields(lever, plan, params, startYear).map((field) => (
            <LeverFieldControl
              key={field.parameter}
              field={field}
              params={params}
              onChange={changeParams}
            />
          ))}
        </Fields>
        <div className={styles['outcome']} aria-busy={asked !== request}>
          <div role="status" className={styles['preview']}>
            <Preview preview={preview} />
          </div>
          <Button kind="main" disabled={!preview.ok} onClick={add}>
            + Add scenario
          </Button>
        </div>
        <div role="alert" className={styles['refusal']}>
          {refusal !== null && <Notice kind="bad">{refusal}</Notice>}
        </div>
      </fieldset>
    </Card>
  );
}

/**
 * Chooses the first lever that would change something in the plan, so that the form does not open
 * with an error. If none would, chooses `retirementAge`.
 */
function firstLeverFor(plan: Plan, startYear: number): ScenarioLeverId {
  const params = defaultLeverParams(startYear);
  const isOffered = (lever: ScenarioLeverId) =>
    buildScenarioLever(plan, leverRequest(lever, params, plan), previewContext(startYear)).ok;
  return LEVERS.find(({ value }) => isOffered(value))?.value ?? 'retirementAge';
}

const previewContext = (startYear: number): ScenarioLeverContext => ({
  startYear,
  createdAtIso: new Date(0).toISOString(),
  createId: () => 'preview-care-event',
});

/**
 * The parameters that the user has entered, adapted if the plan's first year changes at New Year
 * while the page is open.
 */
function useLeverParams(startYear: number) {
  const [entered, setEntered] = useState({ startYear, params: defaultLeverParams(startYear) });
  const params = useMemo(
    () =>
      entered.startYear === startYear
        ? entered.params
        : rebaseYearRelativeParams(entered.params, entered.startYear, startYear),
    [entered, startYear],
  );
  const change = (changes: Partial<LeverParameters>) =>
    setEntered({ startYear, params: { ...params, ...changes } });
  return [params, change] as const;
}

function Preview({ preview }: { readonly preview: ScenarioLeverResult }) {
  const { warnings } = preview;
  return (
    <>
      {preview.ok && (
        <p>
          <span className={styles['lead']}>Fields this scenario changes:</span>{' '}
          {preview.operationPaths.map(fieldName).join('; ')}
        </p>
      )}
      {!preview.ok && <Messages texts={preview.issues} />}
      {warnings.length > 0 && <Messages texts={warnings} />}
    </>
  );
}

function Messages({ texts }: { readonly texts: readonly string[] }) {
  return (
    <Notice kind="warn">
      {texts.map((text) => (
        <p key={text}>{text}</p>
      ))}
    </Notice>
  );
}

function sameScenario({ scenarios }: Plan, { patch }: Extract<ScenarioLeverResult, { ok: true }>) {
  const signature = scenarioPatchSignature(patch);
  return scenarios.find((scenario) => scenarioPatchSignature(scenario.patch) === signature);
}
