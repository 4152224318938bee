import { ButtonLink } from '#planner-ui/kit/Button.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { AUDIT_LEDGER_ADDRESS } from '../firm/auditLedgerAddress.ts';
import { GovernanceRecordWarning } from '../firm/GovernanceRecordWarning.tsx';
import { useGovernanceRecordFailures } from '../firm/useGovernanceRecordFailures.ts';

/**
 * Warns that changes of AI access are missing from the audit ledger. The warning is on every page,
 * because the user can give an AI app access on another page or in the dialog in which the app asks
 * for it.
 */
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
