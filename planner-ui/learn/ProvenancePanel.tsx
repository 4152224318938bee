import { PARAMETER_COMPONENT_KEYS, PARAMETER_COMPONENTS } from '#engine/params/components.ts';
import { PARAMETER_DATA_AS_OF } from '#engine/params/dataEdition.ts';
import { LATEST_PACK_YEAR } from '#engine/params/packForYear.ts';
import { PARAMETER_PROVENANCE, type ParameterSource } from '#engine/params/provenance.ts';
import { DataTable } from '../kit/DataTable.tsx';
import { Fold } from '../kit/Fold.tsx';
import { formatReviewed } from './article/sourceTexts.ts';
import styles from './ProvenancePanel.module.css';

/** Where the law figures come from, and for which years they are loaded. */
export function ProvenancePanel() {
  return (
    <div className={styles['panel']}>
      <p className={styles['small']}>
        The figures below are the ones that Corvanta has loaded, compiled in {PARAMETER_DATA_AS_OF}.
        The first table tells for which years each agency's figures are loaded; a row of the second
        that is not for {LATEST_PACK_YEAR} names its years. A later year uses an agency's figures
        once they are loaded. Until then federal figures grow from the latest loaded year at the
        plan's inflation assumption, and Medicare premiums at its healthcare inflation. State income
        tax uses each state's enacted schedules where they are loaded, and otherwise holds the
        latest loaded brackets and rates without growth, so state changes that are not loaded are
        not modeled. A state standard deduction that follows the federal one moves with it, and one
        that the state's own statute indexes grows at the plan's inflation assumption. Please verify
        any number that matters against the official source.
      </p>
      <PublicationYears />
      <DataTable
        label="Sources of the figures"
        columns={[
          { title: 'Figures', isText: true, cell: (source) => <SourceFigures {...source} /> },
          { title: 'Source', isText: true, cell: sourceLink },
        ]}
        rows={PARAMETER_PROVENANCE}
        rowKey={({ id }) => id}
      />
    </div>
  );
}

export function PublicationYears() {
  return (
    <DataTable
      label="Years loaded by source"
      columns={[
        {
          title: 'Figures',
          isText: true,
          cell: ({ label, publisher }) => (
            <>
              {label}
              <p className={styles['small']}>{publisher}</p>
            </>
          ),
        },
        {
          title: 'Loaded for',
          isText: true,
          cell: ({ years }) => years.map(({ year }) => year).join(', '),
        },
        { title: "Next year's usually out", isText: true, cell: ({ publishes }) => publishes },
      ]}
      rows={PARAMETER_COMPONENT_KEYS.map((key) => PARAMETER_COMPONENTS[key]).filter(
        ({ publishes }) => publishes !== null,
      )}
      rowKey={({ label }) => label}
    />
  );
}

const STATE_TAXES = 'state-income-tax';

function SourceFigures({ id, label, figures }: ParameterSource) {
  return (
    <>
      {label}
      <div className={styles['small']}>
        <ParameterFigures id={id} figures={figures} />
      </div>
    </>
  );
}

export function sourceLink({ id, url, publisher }: ParameterSource) {
  return (
    <a href={url} target="_blank" rel="noopener noreferrer">
      {id === STATE_TAXES ? 'State source index' : publisher} ↗
    </a>
  );
}

/** The figures of one source. Those of the states are folded, because they would fill pages. */
export function ParameterFigures({ id, figures }: Pick<ParameterSource, 'id' | 'figures'>) {
  const text = readableFigures(figures);
  if (id !== STATE_TAXES) return <LinkedFigures text={text} />;
  return (
    <>
      Tax schedules and modeling limitations for all 50 states and DC.
      <Fold title="State details and limitations">
        <LinkedFigures text={text} />
      </Fold>
    </>
  );
}

/** Writes out the dates, except in web addresses. */
export function readableFigures(figures: string): string {
  return figures.replace(/(?<!https?:\S*)\b\d{4}-\d{2}-\d{2}\b/g, formatReviewed);
}

export function LinkedFigures({ text }: { readonly text: string }) {
  return text.split(/(https?:\/\/[^\s)]+)/).map((piece, index) =>
    index % 2 === 0 ? (
      piece
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: the text never changes
      <a key={index} href={piece} target="_blank" rel="noopener noreferrer">
        {documentName(piece)}
      </a>
    ),
  );
}

function documentName(address: string): string {
  if (address.endsWith('/26_1040es_fillable.pdf')) return 'Maine Form 1040ES-ME';
  return `Source document (${new URL(address).hostname})`;
}
