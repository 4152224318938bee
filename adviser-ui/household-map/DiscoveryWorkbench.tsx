/*
 * Brings a household's plan together with its stored notes, follow-ups and checklists. The plan
 * becomes a graph, the graph becomes the layout of the map, and the graph's nodes joined with the
 * records become the view that both panes read. The key of the chosen item links the panes: the
 * map sets it, and the note and the missing facts follow it. Changes to notes and follow-ups go
 * through `records`, whose busy state also locks the checklists and whose notice appears at the
 * foot of the right pane.
 */
import { useMemo, useRef, useState } from 'react';
import { buildHouseholdGraph } from '#planner-ui/household-map/householdGraph.ts';
import { buildMapViewModel } from '#planner-ui/household-map/mapViewModel.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { FootLine, PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import { PlanLine } from '#planner-ui/workspace/PlanLine.tsx';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { ChecklistsSection } from './ChecklistsSection.tsx';
import { chosenBox, DiscoveryMap } from './DiscoveryMap.tsx';
import styles from './DiscoveryWorkbench.module.css';
import { buildDiscoveryViewModel } from './discoveryViewModel.ts';
import { FollowUpList } from './FollowUpList.tsx';
import { MissingFactsSection } from './MissingFactsSection.tsx';
import { NodeNote } from './NodeNote.tsx';
import type { Discovery } from './readDiscovery.ts';
import { StencilRunDetail } from './StencilRunDetail.tsx';
import { unreadableText } from './unreadableText.ts';
import { useDiscoveryRecords } from './useDiscoveryRecords.ts';
import { useStencilRuns } from './useStencilRuns.ts';

interface DiscoveryWorkbenchProps {
  readonly discovery: Discovery;
  readonly library: LibraryApi;
}

/**
 * Shows the household's map, open checklist and follow-ups on the left. On the right are the note
 * on the item that is chosen on the map, the missing facts and the list of checklists.
 */
export function DiscoveryWorkbench({ discovery, library }: DiscoveryWorkbenchProps) {
  const { plan } = discovery;
  const records = useDiscoveryRecords(discovery, library);
  // Gets `records` as well, so it has to come after it.
  const checklists = useStencilRuns(discovery, library, records);
  // Holds the key and not the node, because the nodes are built again on each render and a stored
  // one would keep an outdated note.
  const [selectedKey, select] = useState<string | null>(null);
  // The body of the right pane. Its `tabIndex` of -1 keeps it out of the Tab order but lets code
  // focus it, as after an item is chosen by keyboard.
  const item = useRef<HTMLDivElement>(null);
  // Graph and layout depend on the plan alone, so typing in a note, which renders this component
  // again, does not rebuild them.
  const graph = useMemo(() => buildHouseholdGraph(plan), [plan]);
  const map = useMemo(() => buildMapViewModel(graph), [graph]);
  // Built on each render from the current annotations and actions. `DiscoveryMap` pairs
  // `view.nodes` with `map.nodes` by index, so both must keep the order of the graph's nodes.
  const view = buildDiscoveryViewModel(graph.nodes, records.annotations, records.actions);
  // Undefined for a key that the view does not have. A follow-up on such an item then shows the
  // bare key as its subject, so it stays in the list and can still be closed.
  const nodeOf = (nodeKey: string) => view.nodes.find((node) => node.nodeKey === nodeKey);
  // Undefined if nothing is chosen or the chosen key is no longer in the view. The pane then shows
  // the hint instead of the note, and the button for saving is left out.
  const selected = selectedKey === null ? undefined : nodeOf(selectedKey);
  const unreadable = unreadableText(view);
  return (
    <Workbench left="sheet" above={<PlanLine planId={plan.id} />}>
      <Pane label="Household" head={<h1>Household discovery</h1>}>
        <div className={styles['household']}>
          {unreadable && <Notice kind="bad">{unreadable}</Notice>}
          <DiscoveryMap
            map={map}
            nodes={view.nodes}
            selectedKey={selectedKey}
            onSelect={select}
            onEnter={() => item.current?.focus()}
          />
          {checklists.selected && (
            <TakesFocus key={checklists.selected.id}>
              <StencilRunDetail
                run={checklists.selected}
                checklists={checklists}
                locked={records.isBusy}
              />
            </TakesFocus>
          )}
          <section aria-labelledby="open-follow-ups">
            <h2 id="open-follow-ups">Open follow-ups</h2>
            <FollowUpList
              actions={view.openActions}
              subjectOf={({ nodeKey }) => nodeOf(nodeKey)?.label ?? nodeKey}
              isBusy={records.isBusy}
              onClose={records.updateFollowUp}
            />
          </section>
        </div>
      </Pane>
      <Pane
        label="Chosen item"
        isCard
        foot={
          <PaneFoot>
            <NoticeBar notice={records.notice} onDismiss={() => records.tell(null)} />
            {selected && (
              <FootLine>
                <Button
                  kind="main"
                  isWorking={records.isBusy}
                  onClick={() => records.saveAnnotation(selected, records.draftOf(selected))}
                >
                  Save note
                </Button>
              </FootLine>
            )}
          </PaneFoot>
        }
      >
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the element only lets Escape return the focus to the map */}
        <div
          ref={item}
          tabIndex={-1}
          className={styles['item']}
          onKeyDown={({ key }) => {
            // Key presses bubble up from the note's fields and the lists below, so Escape works
            // anywhere in this pane's body. If no box is pressed, `chosenBox` gives null and the
            // focus stays.
            if (key === 'Escape') chosenBox()?.focus();
          }}
        >
          {selected ? (
            <NodeNote
              node={selected}
              planId={plan.id}
              draft={records.draftOf(selected)}
              onDraft={(draft) => records.setDraft(selected, draft)}
            />
          ) : (
            <p>Choose an item on the map to note how sure you are of it.</p>
          )}
          <MissingFactsSection
            facts={view.missingFacts}
            nodeKey={selectedKey}
            onShowAll={() => {
              // Without a key the missing facts are no longer tied to one item. This also closes
              // the note, so the focus goes to the surrounding element, which stays in place
              // whatever is chosen.
              select(null);
              item.current?.focus();
            }}
            isBusy={records.isBusy}
            onFollowUp={(fact) => records.createFollowUp(fact, nodeOf(fact.nodeId))}
          />
          <ChecklistsSection
            discovery={discovery}
            checklists={checklists}
            isBusy={records.isBusy}
          />
        </div>
      </Pane>
    </Workbench>
  );
}
