import { Button } from '#planner-ui/kit/Button.tsx';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import type { ReportModel } from '#report-model/reportModelTypes.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import styles from './PacketWorkbench.module.css';
import { exportPacketData, PACKET_DATA } from './packetFiles.ts';

interface DataExportsProps {
  readonly desktop: DesktopApi;
  readonly model: ReportModel;
  readonly fileStem: string;
  readonly tell: (notice: string) => void;
}

/** Buttons that export the packet's figures, for further calculations elsewhere. */
export function DataExports({ desktop, model, fileStem, tell }: DataExportsProps) {
  return (
    <Fold title="Export the figures">
      <div className={styles['exports']}>
        {PACKET_DATA.map((data) => (
          <Button
            key={data.ending}
            small
            onClick={async () => {
              const notice = await exportPacketData(desktop, data, model, fileStem);
              if (notice) tell(notice);
            }}
          >
            {data.label}
          </Button>
        ))}
      </div>
    </Fold>
  );
}
