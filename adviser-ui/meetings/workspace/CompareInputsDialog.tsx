/*
 * Shows in which inputs one baseline and a selectable plan differ. The caller owns the chosen
 * plan: a selection goes out through `onPlan`, comes back as `planId`, and that starts the next
 * comparison. The answer is either a refusal, told in an alert, or a comparison, from which the
 * sentence, the list of paths and the versions are made. Until there is an answer, neither is
 * shown.
 */
import { refuse } from '#archive-parser/records/answers.ts';
import type {
  BaselineComparison,
  BaselineSummary,
} from '#archive-parser/records/plans/baselineRules.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { Modal } from '#planner-ui/dialogs/Modal.tsx';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { Facts } from '#planner-ui/kit/Facts.tsx';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { useReadFor } from '../../library/useReadFor.ts';
import { Alert } from '../view/Alert.tsx';
import {
  baselineProvenanceText,
  comparisonErrorText,
  displayChangedPath,
} from './baselineTexts.ts';
import styles from './CompareInputsDialog.module.css';

interface CompareInputsDialogProps {
  readonly library: LibraryApi;
  readonly baseline: BaselineSummary;
  readonly plans: readonly PlanSummary[];
  readonly planId: string;
  readonly onPlan: (planId: string) => void;
  readonly onClose: () => void;
}

/** Lists the inputs in which a plan differs from a locked baseline. */
export function CompareInputsDialog({
  library,
  baseline,
  plans,
  planId,
  onPlan,
  onClose,
}: CompareInputsDialogProps) {
  // A rejected call is turned into a `storage_error` refusal, so the dialog has a single form of
  // failure to show.
  const compared = useReadFor(planId, (id) =>
    library.compareBaseline(baseline.id, id).catch(() => refuse('storage_error')),
  );
  return (
    <Modal title={`Inputs since “${baseline.name}”`} width={720} onClose={onClose}>
      <SelectField
        label="Compared with the plan"
        options={plans.map(({ id, name }) => ({ value: id, label: name }))}
        value={planId}
        onCommit={onPlan}
      />
      {compared && !compared.ok && <Alert>{comparisonErrorText(compared.reason)}</Alert>}
      <div role="status" className={styles['answer']}>
        {compared?.ok && <ChangedInputs comparison={compared.value} />}
      </div>
    </Modal>
  );
}

function ChangedInputs({ comparison }: { readonly comparison: BaselineComparison }) {
  const { changedPaths, baselineEngineVersion, baselineLawVersion } = comparison;
  const lockedUnder = baselineProvenanceText({
    engineVersion: baselineEngineVersion,
    lawVersion: baselineLawVersion,
  });
  // Built in the same way as `lockedUnder`, so the two texts can be compared. If they are equal,
  // the “Now” row is left out.
  const comparedUnder = baselineProvenanceText({
    engineVersion: comparison.currentEngineVersion,
    lawVersion: comparison.currentLawVersion,
  });
  return (
    <>
      <p>{answerOf(comparison)}</p>
      {changedPaths.length > 0 && (
        <ul>
          {changedPaths.map((path) => (
            <li key={path}>{displayChangedPath(path)}</li>
          ))}
        </ul>
      )}
      <Facts
        items={[
          { term: 'Locked under', value: lockedUnder },
          ...(comparedUnder === lockedUnder ? [] : [{ term: 'Now', value: comparedUnder }]),
        ]}
      />
    </>
  );
}

/**
 * The stricter match is tested first. If only `sameScenarioInputs` holds, the document has
 * changed, but none of its inputs. Otherwise the paths are counted: three of them give “Inputs
 * that differ: 3”.
 */
function answerOf({ sameExactDocument, sameScenarioInputs, changedPaths }: BaselineComparison) {
  if (sameExactDocument) return 'The plan is exactly as it was locked.';
  if (sameScenarioInputs) return 'No input differs.';
  return `Inputs that differ: ${changedPaths.length}`;
}
