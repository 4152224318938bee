import { useEffect, useEffectEvent, useState } from 'react';
import type { Answer } from '#archive-parser/records/answers.ts';
import type { RecordAdvisorIdentity } from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import { TextField } from '#planner-ui/form/TextField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card } from '#planner-ui/kit/Card.tsx';
import { ChoiceButtons } from '#planner-ui/kit/ChoiceButtons.tsx';
import { Fields } from '#planner-ui/kit/Fields.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import type { AdviserApi, AdviserState } from '#window-bridge/adviserApi.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { announceActingAdviser } from '../shell/useActingAdviser.ts';
import styles from './AdviserPanel.module.css';

const NOBODY: Entered = { displayName: '', email: '' };

interface Entered {
  readonly displayName: string;
  readonly email: string;
  /** Of somebody whom the firm names already, and who stays the same person. */
  readonly accountId?: string;
}

interface AdviserPanelProps {
  readonly adviser: AdviserApi;
  /** Once somebody has said who they are, where nothing else can be done before. */
  readonly onActing?: () => void;
}

/** Says who works at this computer, and lets the next one take over. */
export function AdviserPanel({ adviser, onActing }: AdviserPanelProps) {
  /** Null until it has been read. */
  const [state, setState] = useState<AdviserState | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const [entered, setEntered] = useState(NOBODY);
  const [directory, setDirectory] = useState<readonly RecordAdvisorIdentity[]>([]);

  const read = useEffectEvent(async () => {
    take(await adviser.getState());
    const governance = await clientLibrary().getRecordGovernanceSettings();
    if (governance.ok) setDirectory(governance.value?.advisorIdentities ?? []);
  });
  useEffect(() => {
    read();
  }, []);

  function take(answer: Answer<AdviserState>): boolean {
    if (answer.ok) setState(answer.value);
    setFailed(!answer.ok);
    return answer.ok;
  }

  async function handOver(answered: Promise<Answer<AdviserState>>): Promise<boolean> {
    if (!take(await answered)) return false;
    announceActingAdviser();
    onActing?.();
    return true;
  }

  async function add(): Promise<void> {
    if (await handOver(adviser.saveIdentity(entered))) setEntered(NOBODY);
  }

  if (!state && !hasFailed) return null;
  const isComplete = entered.displayName.trim() !== '' && entered.email.trim() !== '';
  // After a restore, the firm names people whom this computer does not know yet.
  const unknown = directory.filter(
    ({ accountId, active }) => active && !state?.known.some((one) => one.accountId === accountId),
  );
  return (
    <Card title="Who is working">
      <div className={styles['panel']}>
        <p>What you lock, approve or record carries your name and e-mail.</p>
        {state && state.known.length > 0 && (
          <ChoiceButtons
            label="Who is working"
            options={state.known.map(({ accountId, displayName, email }) => ({
              value: accountId,
              label: displayName,
              description: email ?? '',
            }))}
            value={state.acting?.accountId ?? null}
            onCommit={(accountId) => handOver(adviser.actAs(accountId))}
          />
        )}
        <div role="alert">{hasFailed && <Notice kind="bad">{FAILED}</Notice>}</div>
        {state && unknown.length > 0 && (
          <ChoiceButtons
            label="Named by the firm"
            options={unknown.map(({ accountId, displayName }) => ({
              value: accountId,
              label: displayName,
              description: 'Named by the firm. If it is you, enter your e-mail too.',
            }))}
            value={null}
            onCommit={(accountId) => {
              const displayName = unknown.find((one) => one.accountId === accountId)?.displayName;
              setEntered({ ...entered, accountId, displayName: displayName ?? '' });
            }}
          />
        )}
        {state && (
          <form
            onSubmit={(event) => {
              event.preventDefault();
              add();
            }}
          >
            <Fields>
              <TextField
                label="Name"
                value={entered.displayName}
                onCommit={(displayName) => setEntered({ displayName, email: entered.email })}
              />
              <TextField
                label="E-mail"
                value={entered.email}
                onCommit={(email) => setEntered({ ...entered, email })}
              />
            </Fields>
            <Button type="submit" disabled={!isComplete}>
              Add adviser
            </Button>
          </form>
        )}
      </div>
    </Card>
  );
}

const FAILED =
  'The list of advisers could not be read or stored. It has not been changed; please try again.';
