import { useState } from 'react';
import { useNavigate } from 'react-router';
import { refuse } from '#archive-parser/records/answers.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { startFleetScan } from './fleetScanRun.ts';
import { scanErrorNotice } from './fleetScanTexts.ts';

/**
 * Starts a scan and opens its page. While `isStarting`, the button has to ignore clicks, otherwise
 * a second click would create a second scan.
 */
export function useNewScan(desktop: DesktopApi, tell: (notice: string) => void) {
  const navigate = useNavigate();
  const [isStarting, setStarting] = useState(false);
  const start = async (clientIds: readonly string[]) => {
    setStarting(true);
    const created = await desktop.scans.create([...clientIds]).catch(() => refuse('storage_error'));
    setStarting(false);
    if (!created.ok) return tell(scanErrorNotice(created.reason, 'start a scan'));
    startFleetScan(created.value, desktop);
    navigate(`/scan/${created.value.id}`);
  };
  return { start, isStarting };
}
