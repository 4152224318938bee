import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { Button } from '#planner-ui/kit/Button.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { FootLine, PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import { reportIsComplete } from '#planner-ui/reports/completeReport.ts';
import { fileSlug } from '#planner-ui/reports/fileSlug.ts';
import { useReportBranding } from '#planner-ui/reports/reportBranding.tsx';
import { PlanLine } from '#planner-ui/workspace/PlanLine.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { BlockChoices, type Reader } from './BlockChoices.tsx';
import { DataExports } from './DataExports.tsx';
import { PacketDocument } from './PacketDocument.tsx';
import styles from './PacketWorkbench.module.css';
import { applyPresetBlocks, PACKET_BLOCK_IDS, PINNED_BLOCKS, PRESETS } from './packetBlocks.ts';
import { savePacketPdf } from './packetFiles.ts';
import { RecommendationForm } from './RecommendationForm.tsx';
import { RecommendationList } from './RecommendationList.tsx';
import type { Packet } from './readPacket.ts';
import { usePacketConfig } from './usePacketConfig.ts';
import { usePacketModel } from './usePacketModel.ts';

interface PacketWorkbenchProps {
  readonly packet: Packet;
  readonly desktop: DesktopApi;
}

/** At the left the packet as it is printed, at the right the choice of what goes into it. */
export function PacketWorkbench({ packet, desktop }: PacketWorkbenchProps) {
  const { plan, householdName, decisions } = packet;
  const firm = useReportBranding();
  const [notice, setNotice] = useState<string | null>(null);
  const { begin } = useLatestRequest();
  const [address, setAddress] = useSearchParams();
  const chosen: Reader = address.get('preset') === 'records' ? 'records' : 'client';
  const [printedFor, setPrintedFor] = useState<Reader | null>(null);
  /**
   * Whether the packet is for the firm's records. This stays the same while a PDF is being saved,
   * so that no private notes get into a client's file.
   */
  const isForRecords = (printedFor ?? chosen) === 'records';
  const { config, ...changes } = usePacketConfig(packet, desktop.library, setNotice);
  const { recommendations } = config;
  const figures = usePacketModel(plan, recommendations);
  const sheet = isForRecords && !decisions.ok ? decisions : figures;
  const included = applyPresetBlocks(
    PACKET_BLOCK_IDS,
    config.includedBlocks,
    isForRecords ? PRESETS.records : [],
    PINNED_BLOCKS,
  );
  const fileStem = fileSlug(`${householdName ?? ''} ${plan.name}`) || 'corvanta-plan';

  async function savePdf(): Promise<void> {
    setPrintedFor(chosen);
    const title = [plan.name, firm?.productName].filter(Boolean).join(' · ');
    const ownStem = isForRecords ? `${fileStem}-records` : fileStem;
    const isWanted = begin();
    try {
      await reportIsComplete();
      // If the user has left meanwhile, the PDF would show the next page instead of the packet.
      if (!isWanted()) return;
      const saved = await savePacketPdf(desktop, { fileStem: ownStem, title });
      if (saved) setNotice(saved);
    } finally {
      setPrintedFor(null);
    }
  }

  return (
    <Workbench left="sheet" above={<PlanLine planId={plan.id} />}>
      <Pane
        label="Packet"
        head={
          <div className={styles['head']}>
            <h1>Client packet</h1>
            {isForRecords && sheet.ok && (
              <Notice kind="warn">
                This packet holds private notes. It is not for the client.
              </Notice>
            )}
          </div>
        }
      >
        {sheet.ok ? (
          <PacketDocument packet={packet} figures={sheet} included={included} />
        ) : (
          <EmptyState>{sheet.error}</EmptyState>
        )}
      </Pane>
      <Pane
        label="What goes in"
        isCard
        foot={
          <PaneFoot>
            <NoticeBar notice={notice} onDismiss={() => setNotice(null)} />
            <FootLine>
              {firm && <Button onClick={changes.saveAsFirmDefault}>Save as firm default</Button>}
              <Button
                kind="main"
                working="Saving…"
                isWorking={printedFor !== null}
                disabled={!sheet.ok}
                onClick={savePdf}
              >
                Save as PDF
              </Button>
            </FootLine>
          </PaneFoot>
        }
      >
        <div className={styles['contents']}>
          <BlockChoices
            included={included}
            model={figures.ok ? figures.model : null}
            reader={isForRecords ? 'records' : 'client'}
            onReader={(reader) =>
              setAddress(reader === 'records' ? { preset: reader } : {}, { replace: true })
            }
            onToggle={changes.toggle}
          />
          <section className={styles['recommendations']} aria-labelledby="recommendations">
            <h2 id="recommendations">Recommendations</h2>
            <p>In your own words. Plan records that you capture from now on hold them, too.</p>
            <RecommendationList
              recommendations={recommendations}
              onChange={changes.setRecommendations}
            />
            <RecommendationForm
              firmName={firm?.productName ?? ''}
              count={recommendations.length}
              onAdd={(added) => changes.setRecommendations([...recommendations, added])}
              tell={setNotice}
            />
          </section>
          {figures.ok && (
            <DataExports
              desktop={desktop}
              model={figures.model}
              fileStem={fileStem}
              tell={setNotice}
            />
          )}
        </div>
      </Pane>
    </Workbench>
  );
}
