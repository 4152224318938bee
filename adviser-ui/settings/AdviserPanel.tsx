import { useEffect, useEffectEvent, useState } from 'react';
import { Link } from 'react-router';
import type { Answer } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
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
  /**
   * Set for an adviser whom this computer or the firm's directory already names, so that the entry
   * belongs to the same account.
   */
  readonly accountId?: string;
}

interface AdviserPanelProps {
  readonly adviser: AdviserApi;
  /** Called after each change of the advisers, for pages that wait until one is working. */
  readonly onActing?: () => void;
}

/** Chooses which adviser is working at this computer, and adds or corrects advisers. */
export function AdviserPanel({ adviser, onActing }: AdviserPanelProps) {
  /** Null until it has been read. */
  const [state, setState] = useState<AdviserState | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const [entered, setEntered] = useState(NOBODY);
  const [directory, setDirectory] = useState<Directory>([]);
  /** The adviser who was just added, if they still have to be named in the firm's directory. */
  const [leftOut, setLeftOut] = useState<AdvisorIdentity | null>(null);

  const read = useEffectEvent(async () => {
    await take(adviser.getState());
    await readDirectory();
  });
  useEffect(() => {
    read();
  }, []);

  async function take(answering: Promise<Answer<AdviserState>>): Promise<AdviserState | null> {
    const answer = await answering;
    setFailed(!answer.ok);
    if (!answer.ok) return null;
    setState(answer.value);
    return answer.value;
  }

  async function readDirectory(): Promise<Directory> {
    const governance = await clientLibrary().getRecordGovernanceSettings();
    const named = (governance.ok && governance.value?.advisorIdentities) || [];
    setDirectory(named);
    return named;
  }

  async function change(answering: Promise<Answer<AdviserState>>): Promise<AdviserState | null> {
    const changed = await take(answering);
    if (!changed) return null;
    announceActingAdviser();
    onActing?.();
    return changed;
  }

  const isCorrection = state?.known.some(({ accountId }) => accountId === entered.accountId);

  async function save(): Promise<void> {
    const changed = await change(adviser.saveIdentity(entered));
    if (!changed) return;
    setEntered(NOBODY);
    if (isCorrection) return;
    const added = changed.known.at(-1);
    // The directory may have changed since it was read, because it can be edited further down on
    // the settings page.
    const isLeftOut = added && isLeftOutOf(await readDirectory(), added, changed.known);
    setLeftOut(isLeftOut ? added : null);
  }

  if (!state && !hasFailed) return null;
  const acting = state?.acting;
  const isComplete = entered.displayName.trim() !== '' && entered.email.trim() !== '';
  // After a restore, the firm's directory may name advisers whom this computer does not know yet.
  const unknown = directory.filter(
    ({ accountId, active }) => active && !state?.known.some((one) => one.accountId === accountId),
  );
  return (
    <Card title="Who is working">
      <div className={styles['panel']}>
        <p>What you decide, approve or record carries your name and e-mail.</p>
        {state && state.known.length > 0 && (
          <ChoiceButtons
            label="Who is working"
            options={state.known.map(({ accountId, displayName, email }) => ({
              value: accountId,
              label: displayName,
              description: email ?? '',
            }))}
            value={state.acting?.accountId ?? null}
            onCommit={(accountId) => change(adviser.actAs(accountId))}
          />
        )}
        <div>
          <div role="alert">{hasFailed && <Notice kind="bad">{FAILED}</Notice>}</div>
          <div role="status">
            {leftOut && (
              <Notice
                kind="info"
                action={
                  <Link to="/settings#governance" onClick={() => setLeftOut(null)}>
                    Open the directory
                  </Link>
                }
              >
                {leftOut.displayName} has been added. Name them in the firm’s directory too, so that
                one adviser approves what another has recorded.
              </Notice>
            )}
          </div>
        </div>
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
              // Takes the focus out of the fields after Enter, because a focused field would keep
              // its text instead of being cleared.
              event.currentTarget.querySelector('button')?.focus();
              save();
            }}
          >
            <Fields>
              <TextField
                label="Name"
                value={entered.displayName}
                onCommit={(displayName) =>
                  setEntered({ ...(isCorrection && entered), displayName, email: entered.email })
                }
              />
              <TextField
                label="E-mail"
                value={entered.email}
                onCommit={(email) => setEntered({ ...entered, email })}
              />
            </Fields>
            <div className={styles['buttons']}>
              <Button type="submit" disabled={!isComplete}>
                {isCorrection ? 'Save changes' : 'Add adviser'}
              </Button>
              {isCorrection ? (
                <Button onClick={() => setEntered(NOBODY)}>Cancel</Button>
              ) : (
                acting && (
                  <Button onClick={() => setEntered({ ...acting, email: acting.email ?? '' })}>
                    Correct {acting.displayName}
                  </Button>
                )
              )}
            </div>
          </form>
        )}
      </div>
    </Card>
  );
}

type Directory = readonly RecordAdvisorIdentity[];

/**
 * Whether the firm's directory lacks this adviser or has them as inactive. The very first adviser
 * does not count, because their first plan record adds them to the directory.
 */
function isLeftOutOf(
  directory: Directory,
  { accountId }: AdvisorIdentity,
  known: readonly AdvisorIdentity[],
): boolean {
  const isFirst = known.length === 1 && directory.length === 0;
  return !isFirst && !directory.some((one) => one.active && one.accountId === accountId);
}

const FAILED =
  'The list of advisers could not be read or stored. It has not been changed; please try again.';
