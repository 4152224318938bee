import type { ReactNode } from 'react';
import { Button } from '#planner-ui/kit/Button.tsx';
import { ScrollRegion } from '#planner-ui/kit/ScrollRegion.tsx';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import type { ManualSetup } from '#window-bridge/aiConnectionsApi.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import styles from './ManualConnection.module.css';
import { useSensitiveClipboardPolicy } from './useSensitiveClipboardPolicy.ts';

interface ManualConnectionProps {
  readonly desktop: Pick<DesktopApi, 'armSensitiveClipboardClear'>;
  readonly setup: ManualSetup | null;
  readonly isGenerating: boolean;
  readonly onGenerate: () => void;
  readonly tell: (notice: ReactNode) => void;
}

/**
 * Generates a connection that people paste into an app's settings themselves, for example because
 * the program cannot write them.
 */
export function ManualConnection({
  desktop,
  setup,
  isGenerating,
  onGenerate,
  tell,
}: ManualConnectionProps) {
  const { copySensitive, sensitiveCopyNote } = useSensitiveClipboardPolicy(desktop);
  return (
    <div className={styles['manual']}>
      <p>
        For any app that can start local MCP servers. Generate a connection, and paste it into the
        app’s settings.{setup?.hasConnection && ' The credential that it had before stops working.'}
      </p>
      <Button small working="Generating…" isWorking={isGenerating} onClick={onGenerate}>
        {setup?.hasConnection ? 'Generate a new connection' : 'Generate connection'}
      </Button>
      {setup?.credential && (
        <SetupTexts
          key={setup.credential}
          setup={setup}
          copySensitive={copySensitive}
          copiedKey={sensitiveCopyNote}
          tell={tell}
        />
      )}
      {AGENT_SKILL_URL !== null && <SkillLink url={AGENT_SKILL_URL} tell={tell} />}
    </div>
  );
}

interface SetupTextsProps extends Pick<ManualConnectionProps, 'tell'> {
  readonly setup: ManualSetup;
  readonly copySensitive: (key: string, text: string) => Promise<boolean>;
  /**
   * The `key` in `SETUP_TEXTS` of the text that may still be on the clipboard. Null if there is
   * none.
   */
  readonly copiedKey: string | null;
}

/** The settings to paste, in JSON and in TOML, because apps differ in the format that they read. */
function SetupTexts({ setup, copySensitive, copiedKey, tell }: SetupTextsProps) {
  return (
    <div className={styles['texts']}>
      <TakesFocus>
        <ul>
          {setup.mergeHints.map((hint) => (
            <li key={hint}>{hint}</li>
          ))}
        </ul>
      </TakesFocus>
      {SETUP_TEXTS.map(({ key, title, textOf, copied, uncopied }) => (
        <section key={key} className={styles['text']} aria-label={title}>
          <h3>{title}</h3>
          <Button
            small
            aria-label={`Copy for ${title}`}
            onClick={async () =>
              tell((await copySensitive(key, textOf(setup))) ? copied : uncopied)
            }
          >
            Copy
          </Button>
          <ScrollRegion label={`Settings for ${title}`}>
            <pre>{textOf(setup)}</pre>
          </ScrollRegion>
          <p role="status">{copiedKey === key && 'Copied. It leaves the clipboard in a minute.'}</p>
        </section>
      ))}
      <p>
        The credential by itself, shown only now: <code>{setup.credential}</code>
      </p>
    </div>
  );
}

const SETUP_TEXTS = [
  {
    key: 'json',
    title: 'Claude Desktop, Cursor and most others',
    textOf: ({ configJson }: ManualSetup) => configJson,
    copied: 'Connection config (JSON) copied to the clipboard.',
    uncopied: 'Could not copy — select the JSON below and copy manually.',
  },
  {
    key: 'toml',
    title: 'Codex',
    textOf: ({ codexToml }: ManualSetup) => codexToml,
    copied: 'Codex config.toml fragment copied to the clipboard.',
    uncopied: 'Could not copy — select the TOML below and copy manually.',
  },
] as const;

/** Address of a skill that tells AI agents how to use this program. Null until one is published. */
const AGENT_SKILL_URL: string | null = null;

function SkillLink({ url, tell }: { readonly url: string } & Pick<ManualConnectionProps, 'tell'>) {
  const copy = () =>
    navigator.clipboard.writeText(url).then(
      () => tell('Skill link copied to the clipboard.'),
      () => tell('Could not copy — select the link below and copy manually.'),
    );
  return (
    <p>
      A skill that tells AI agents how to use Corvanta: <code>{url}</code>{' '}
      <Button small onClick={copy}>
        Copy
      </Button>
    </p>
  );
}
