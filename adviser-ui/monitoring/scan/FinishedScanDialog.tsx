import type { ScanSession } from '#archive-parser/records/monitoring/scanRecords.ts';
import { DialogActions, Modal } from '#planner-ui/dialogs/Modal.tsx';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { Button, ButtonLink } from '#planner-ui/kit/Button.tsx';
import { Facts } from '#planner-ui/kit/Facts.tsx';
import { findingsOf } from './findingsOf.ts';
import { markFleetScanSeen } from './fleetScanRun.ts';

/** Says once that a scan is done. */
export function FinishedScanDialog({ session }: { readonly session: ScanSession }) {
  const { okCount, failedCount, entries } = session;
  return (
    <Modal title="The scan is done" onClose={markFleetScanSeen}>
      <p>
        {countOf(okCount, 'household')} screened
        {failedCount > 0 && `, ${failedCount} could not be`}.
      </p>
      <Facts items={findingsOf(entries)} />
      <DialogActions>
        <Button onClick={markFleetScanSeen}>Close</Button>
        <ButtonLink kind="main" to="/review-queue" onClick={markFleetScanSeen}>
          Open the review queue
        </ButtonLink>
      </DialogActions>
    </Modal>
  );
}
