import { Button } from '#planner-ui/kit/Button.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import type { AiConnections } from './useAiConnections.ts';

interface BridgeStatusProps {
  readonly bridge: NonNullable<AiConnections['bridge']>;
  readonly onRetry: () => void;
}

/**
 * Warns that AI apps cannot see the open plan. Shows nothing while they can, or while the bridge
 * starts for the first time.
 */
export function BridgeStatus({ bridge: { state, lastErrorCode }, onRetry }: BridgeStatusProps) {
  if (state === 'running' || lastErrorCode === undefined) return null;
  return (
    <Notice
      kind="warn"
      action={
        <Button small working="Trying…" isWorking={state === 'starting'} onClick={onRetry}>
          Try again
        </Button>
      }
    >
      <strong>AI apps cannot see the plan you have open.</strong> They can still calculate.
    </Notice>
  );
}
