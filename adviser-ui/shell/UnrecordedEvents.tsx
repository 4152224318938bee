import { ButtonLink } from '#planner-ui/kit/Button.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { AUDIT_LEDGER_ADDRESS } from '../firm/auditLedgerAddress.ts';
import { GovernanceRecordWarning } from '../firm/GovernanceRecordWarning.tsx';
import { useGovernanceRecordFailures } from '../firm/useGovernanceRecordFailures.ts';

/**
 * Warns that changes of AI access are missing from the audit ledger. The warning is on every page,
 * because an AI app can ask for access, and get it, while any page is open.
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
