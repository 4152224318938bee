import { useEffect, useMemo, useState } from 'react';
import { isPlanIncomplete } from '#engine/projection/isPlanIncomplete.ts';
import { usePlan } from '../../form/planContext.ts';
import { buildHouseholdGraph, type HouseholdGraph } from '../../household-map/householdGraph.ts';
import { MapBoxText } from '../../household-map/MapBoxText.tsx';
import { MapDrawing } from '../../household-map/MapDrawing.tsx';
import { MAP_TEXT_LIST, MapTextList } from '../../household-map/MapTextList.tsx';
import { MapTotalsLine } from '../../household-map/MapTotalsLine.tsx';
import { MissingMark } from '../../household-map/MissingMark.tsx';
import type { MapColumnId } from '../../household-map/mapLayout.ts';
import {
  buildMapViewModel,
  type MapNodeView,
  scaleToFit,
} from '../../household-map/mapViewModel.ts';
import { Card, Cards } from '../../kit/Card.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { ScrollRegion } from '../../kit/ScrollRegion.tsx';
import { usePrivacy } from '../../workspace/privacy.tsx';
import { SectionLink } from '../../workspace/SectionLink.tsx';
import styles from './HouseholdMapPage.module.css';
import { FILTER_COLUMNS, MapControls } from './MapControls.tsx';
import { clearHint, scopeLabel } from './mapScope.ts';

// The width and height that a letter page in landscape has below the heading, in pixels.
const PRINT_WIDTH_PX = 960;
const PRINT_HEIGHT_PX = 576;

/**
 * Draws the household on one page, with its incomes, accounts, property, debts, insurance and
 * heirs, and lists which facts about them are missing.
 */
export function HouseholdMapPage() {
  const { plan } = usePlan();
  const { hideAmounts, setHideAmounts } = usePrivacy();
  const [zoom, setZoom] = useState(1);
  const [focusPersonId, setFocusPersonId] = useState('');
  const [hiddenGroups, setHiddenGroups] = useState<readonly MapColumnId[]>([]);
  const graph = useMemo(() => buildHouseholdGraph(plan), [plan]);
  const view = useMemo(() => {
    const visibleColumns = FILTER_COLUMNS.filter((column) => !hiddenGroups.includes(column));
    return buildMapViewModel(graph, { hideAmounts, focusPersonId, visibleColumns });
  }, [graph, hideAmounts, focusPersonId, hiddenGroups]);
  // Amounts are shown again as soon as the user leaves the page.
  useEffect(() => () => setHideAmounts(false), [setHideAmounts]);

  const { people } = plan.household;
  const filters = {
    focusName: people.find(({ id }) => id === focusPersonId)?.name ?? null,
    hidesGroups: hiddenGroups.length > 0,
  };
  const scope = view.scope === 'shown' ? scopeLabel(filters) : null;
  const attention = view.nodes.filter(({ missing }) => missing.length > 0);
  return (
    <div className={styles['page']}>
      <Cards>
        <Card
          title="Household map"
          hint={
            <span className="no-print">
              One page of everything you’ve entered: people, income, accounts, property, debts,
              insurance, and where things go, with the gaps made visible. Every box opens the screen
              where that item is edited. This is a picture of your entries, not advice; amounts are
              as entered, not projected.
            </span>
          }
        >
          <MapControls
            people={people}
            zoom={zoom}
            onZoom={setZoom}
            focusPersonId={focusPersonId}
            onFocusPerson={setFocusPersonId}
            hiddenGroups={hiddenGroups}
            onHideGroups={setHiddenGroups}
          />
          <p role="status" className={styles['totals']}>
            <MapTotalsLine totals={view.totals} scope={scope} />
          </p>
          {isPlanIncomplete(plan) && (
            <p className="no-print">
              The map fills in as you enter your household. Add accounts and income sources to see
              the full picture.
            </p>
          )}
          <ScrollRegion grow label="Household map" className={styles['diagram'] ?? ''}>
            <MapDrawing
              view={view}
              label="Household map diagram. Use Tab or arrow keys to move between items."
              scale={zoom}
              printScale={scaleToFit(view, PRINT_WIDTH_PX, PRINT_HEIGHT_PX)}
              box={LinkedBox}
            />
          </ScrollRegion>
          <div className="no-print">
            <Fold title={MAP_TEXT_LIST}>
              <MapTextList nodes={view.nodes} name={NodeLink} />
            </Fold>
          </div>
        </Card>
        <div className="no-print">
          <Cards>
            {attention.length > 0 && (
              <AttentionCard
                nodes={attention}
                wayBack={
                  scope && ` Listed ${scope}; ${clearHint(filters)} to see the whole household.`
                }
              />
            )}
            <UnsupportedCard relationships={graph.unsupported} />
          </Cards>
        </div>
      </Cards>
    </div>
  );
}

function LinkedBox(node: MapNodeView) {
  const { label, ariaLabel, to, typeLabel, amountText, hasAmount, notes } = node;
  return (
    <SectionLink section={to} aria-label={ariaLabel} title={label}>
      <MapBoxText
        name={label}
        mark={<MissingMark {...node} />}
        detail={typeLabel}
        figure={amountText ?? (hasAmount ? '•••' : null)}
        more={notes.join(' · ')}
      />
    </SectionLink>
  );
}

function NodeLink({ to, label }: MapNodeView) {
  return <SectionLink section={to}>{label}</SectionLink>;
}

interface AttentionCardProps {
  readonly nodes: readonly MapNodeView[];
  /** Says how to show the whole household again. Null if the map shows all of it. */
  readonly wayBack: string | null;
}

function AttentionCard({ nodes, wayBack }: AttentionCardProps) {
  return (
    <Card
      title="What needs attention"
      hint={
        <>
          Facts the plan could carry but doesn’t yet. Filling them in sharpens the projection and
          the estate picture.{wayBack}
        </>
      }
    >
      <ul className={styles['list']}>
        {nodes.map((node) => (
          <li key={node.id}>
            <NodeLink {...node} />: {node.missing.join('; ')}
          </li>
        ))}
      </ul>
    </Card>
  );
}

interface UnsupportedCardProps {
  readonly relationships: HouseholdGraph['unsupported'];
}

function UnsupportedCard({ relationships }: UnsupportedCardProps) {
  return (
    <Card
      title="Not in the model"
      hint="Relationships Corvanta’s plan can’t express. The map never guesses at them. If one matters to your situation, discuss it with a professional."
    >
      <ul className={styles['list']}>
        {relationships.map(({ id, label, detail }) => (
          <li key={id}>
            <strong>{label}.</strong> {detail}
          </li>
        ))}
      </ul>
    </Card>
  );
}
