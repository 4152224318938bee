/*
 * Renders the assumptions card from one snapshot of the plan. The page reads the plan, works out
 * the start year, adds the questionnaire ages stored on this device and builds the snapshot. The
 * heading and the group cards then draw from that same snapshot, and so do the two copy buttons,
 * which keeps the copied text in step with the screen. Each group becomes a table whose two
 * columns show a row's value and its origin.
 */
import { useMemo } from 'react';
import { Link } from 'react-router';
import type { Plan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { questionnairePlanningAge } from '../../editor/household/longevityModel.ts';
import { loadLongevityAt } from '../../editor/household/longevityStore.ts';
import { Card, CardActions, Cards } from '../../kit/Card.tsx';
import { CopyButton } from '../../kit/CopyButton.tsx';
import { DataTable } from '../../kit/DataTable.tsx';
import { TypeChip } from '../../kit/TypeChip.tsx';
import { ParameterFigures, sourceLink } from '../../learn/ProvenancePanel.tsx';
import { useSoundPlan } from '../../workspace/PlanProvider.tsx';
import { SectionLink } from '../../workspace/SectionLink.tsx';
import { useAfterPaint } from '../../workspace/useAfterPaint.ts';
import styles from './AssumptionsCardPage.module.css';
import {
  type AssumptionGroup,
  type AssumptionRow,
  type Provenance,
  sourceOf,
} from './assumptionRows.ts';
import { assumptionsExportJson, assumptionsExportText } from './exports.ts';
import type { SavedQuestionnaireAges } from './groups/longevity.ts';
import { type AssumptionsSnapshot, buildAssumptionsSnapshot } from './snapshot.ts';

/** Shows the plan's assumptions, and where each value comes from. */
export function AssumptionsCardPage() {
  const plan = useAfterPaint(useSoundPlan());
  // Kept outside the memo: `new Date()` is a new object on each render, but the year taken from it
  // stays equal, so it can serve as a dependency without forcing a rebuild.
  const startYear = projectionStartYear(plan, new Date());
  // The stored questionnaires are read inside the memo, so they are read again when the plan or
  // the start year changes, not on each render.
  const snapshot = useMemo(
    () => buildAssumptionsSnapshot(plan, startYear, savedQuestionnaireAges(plan)),
    [plan, startYear],
  );
  return (
    <Cards>
      <Heading snapshot={snapshot} />
      {snapshot.groups.map((group) => (
        <GroupCard key={group.id} group={group} />
      ))}
      <Card title="To change something">
        <p>
          Monte Carlo results also depend on the market model, path count, and seed chosen on the{' '}
          <SectionLink section="monte-carlo">Monte Carlo page</SectionLink>, your expected returns
          and inflation above stay the center of every model's distribution. To change anything on
          this card, use <SectionLink section="assumptions">Assumptions</SectionLink>,{' '}
          <SectionLink section="accounts">Accounts</SectionLink>, or{' '}
          <SectionLink section="household">Household</SectionLink>.
        </p>
      </Card>
    </Cards>
  );
}

/**
 * Returns one entry per person, in household order, because `longevityGroup` pairs the ages with
 * people by index. A person without a stored result must therefore yield null and not be skipped,
 * or later ages would move to the wrong person.
 */
function savedQuestionnaireAges({ id, household }: Plan): SavedQuestionnaireAges {
  return household.people.map((person, index) => {
    const result = loadLongevityAt(index, { planId: id, personId: person.id })?.result;
    if (!result) return null;
    const { tableEdition } = result;
    // Without a table edition the key is left out, not set to undefined. `editionOrigin` later
    // treats the absent edition as one it has to look up and may not recognize.
    return { planningAge: questionnairePlanningAge(result), ...(tableEdition && { tableEdition }) };
  });
}

/**
 * Takes the years and the note from the snapshot. The copy buttons get functions instead of
 * finished strings, so rendering the heading builds no export text itself.
 */
function Heading({ snapshot }: { readonly snapshot: AssumptionsSnapshot }) {
  const { packYear, dataAsOf, startYear, projectedParametersNote: projected } = snapshot;
  return (
    <Card
      title="Your assumptions, on one card"
      hint="Every number that the planner shows follows from the assumptions on this card. The same plan, run through tools with different or hidden assumptions, will disagree. Each value says where it comes from. The buttons copy the whole card, for another tool or a professional. The rest of your plan (incomes, expenses, goals) travels in a plan backup, from the planner's home."
    >
      <CardActions>
        <CopyButton
          label="Copy as text"
          copiedLabel="Copied ✓"
          fallbackLabel="Your assumptions, as text"
          text={() => assumptionsExportText(snapshot)}
        />
        <CopyButton
          label="Copy as JSON"
          copiedLabel="Copied ✓"
          fallbackLabel="Your assumptions, as JSON"
          text={() => assumptionsExportJson(snapshot)}
        />
      </CardActions>
      <p className={styles['figures']}>
        Figures published for {packYear} · compiled {dataAsOf} · the plan starts in {startYear}.{' '}
        {projected} · <Link to="/disclaimer">full source list</Link> ·{' '}
        <Link to="/how-tested">how Corvanta is tested</Link>
      </p>
    </Card>
  );
}

/**
 * The table uses the row's `id` as its key, so ids must be unique within a group. `Assumption` and
 * `Origin` are passed as the cell renderers and receive the row itself.
 */
function GroupCard({ group }: { readonly group: AssumptionGroup }) {
  const { label, note, rows } = group;
  return (
    <Card title={label} hint={note}>
      <DataTable
        grow
        label={label}
        regionLabel={`${label}, table`}
        columns={[
          { title: 'Assumption', isText: true, cell: Assumption },
          { title: 'Where it comes from', isText: true, cell: Origin },
        ]}
        rows={rows}
        rowKey={({ id }) => id}
      />
    </Card>
  );
}

/**
 * A value equal to its source's `figures` is drawn by `ParameterFigures`, which is the case for
 * the rows of `taxParametersGroup`. A row such as the Social Security COLA also has a source, but
 * its value is its own text, so it is shown as it stands. Without a source the comparison is with
 * undefined and fails.
 */
function Assumption(row: AssumptionRow) {
  const source = sourceOf(row);
  return (
    <>
      {row.label}
      <div className={styles['value']}>
        {source?.figures === row.value ? <ParameterFigures {...source} /> : row.value}
      </div>
    </>
  );
}

/**
 * The `Record` type demands an entry for each `Provenance`, so a new kind fails to compile until
 * it gets a chip here and a label in the text export.
 */
const PROVENANCE_CHIP: Readonly<Record<Provenance, { readonly label: string; tooltip: string }>> = {
  'user-set': {
    label: 'You set this',
    tooltip: 'Entered or changed by you: other tools need this value to match your run.',
  },
  'app-default': {
    label: 'App default',
    tooltip: "Corvanta's shipped default. You have not changed it.",
  },
  'published-source': {
    label: 'Published source',
    tooltip: 'Comes from a cited publication (statute, agency figure, or documented dataset).',
  },
};

/**
 * Chip and link are independent: a row can be an app default and still link to a source, as the
 * Social Security COLA row does in a new plan.
 */
function Origin(row: AssumptionRow) {
  const source = sourceOf(row);
  const { label, tooltip } = PROVENANCE_CHIP[row.provenance];
  return (
    <>
      <span title={tooltip}>
        <TypeChip>{label}</TypeChip>
      </span>
      {source && <> · {sourceLink(source)}</>}
    </>
  );
}
