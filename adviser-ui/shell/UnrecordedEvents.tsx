import { ButtonLink } from '#planner-ui/kit/Button.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { AUDIT_LEDGER_ADDRESS } from '../firm/auditLedgerAddress.ts';
import { GovernanceRecordWarning } from '../firm/GovernanceRecordWarning.tsx';
import { useGovernanceRecordFailures } from '../firm/useGovernanceRecordFailures.ts';

/** Wherever somebody is: an AI app may be let in from another page, or from the question that it asks. */
export function UnrecordedEvents({ mcp }: Pick<DesktopApi, 'mcp'>) {
  return (
    <GovernanceRecordWarning
      count={useGovernanceRecordFailures(mcp)}
      action={
        <ButtonLink small to={AUDIT_LEDGER_ADDRESS}>
          Open the ledger
        </ButtonLink>
      }
    />
  );
}
