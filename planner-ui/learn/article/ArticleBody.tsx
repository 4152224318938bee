import { Notice } from '../../kit/Notice.tsx';
import type { ArticleBlock } from '../articleTypes.ts';
import styles from './ArticleBody.module.css';
import { ArticleFigure } from './ArticleFigure.tsx';
import { paragraphs, renderInline } from './inlineMarkup.tsx';

type BlockOf<Type extends ArticleBlock['type']> = Extract<ArticleBlock, { readonly type: Type }>;

export function ArticleBody({ blocks }: { readonly blocks: readonly ArticleBlock[] }) {
  return (
    <div className={styles['body']}>
      {blocks.map((block, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the text never changes
        <Block key={index} block={block} />
      ))}
    </div>
  );
}

function Block({ block }: { readonly block: ArticleBlock }) {
  switch (block.type) {
    case 'heading':
      return block.level === 3 ? <h3>{block.text}</h3> : <h2>{block.text}</h2>;
    case 'prose':
      return <Paragraphs md={block.md} />;
    case 'list':
      return <List {...block} />;
    case 'callout':
      return (
        <Notice kind={block.tone === 'warn' ? 'warn' : 'info'}>
          <Paragraphs md={block.md} />
        </Notice>
      );
    case 'figure':
      return <ArticleFigure {...block} />;
    case 'formula':
      return <Formula {...block} />;
    case 'scenario':
      return <Scenario {...block} />;
    case 'table':
      return <Table {...block} />;
    default:
      return null;
  }
}

function Paragraphs({ md }: { readonly md: string }) {
  return paragraphs(md).map((paragraph) => <p key={paragraph}>{renderInline(paragraph)}</p>);
}

function List({ items, ordered = false }: BlockOf<'list'>) {
  const Items = ordered ? 'ol' : 'ul';
  return (
    <Items>
      {items.map((item) => (
        <li key={item}>{renderInline(item)}</li>
      ))}
    </Items>
  );
}

const BASIS_LABEL = {
  nominal: 'Amounts are in future (nominal) dollars.',
  today: "Amounts are in today's dollars.",
};

function Formula({ expression, where = [], basis, note }: BlockOf<'formula'>) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a `fieldset` is for form fields
    <div role="group" aria-label="Formula" className={styles['formula']}>
      <p className={styles['expression']}>{expression}</p>
      {where.length > 0 && (
        <dl className={styles['facts']}>
          {where.map(({ symbol, meaning }) => (
            <div key={symbol}>
              <dt>{symbol}</dt>
              <dd>{meaning}</dd>
            </div>
          ))}
        </dl>
      )}
      {basis && <p className={styles['note']}>{BASIS_LABEL[basis]}</p>}
      {note && <p className={styles['note']}>{note}</p>}
    </div>
  );
}

function Scenario({ name, assumptions, summary }: BlockOf<'scenario'>) {
  return (
    <aside aria-label={`Scenario: ${name}`} className={styles['scenario']}>
      <p className={styles['name']}>{name}</p>
      <dl className={styles['facts']}>
        {assumptions.map(({ label, value }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      {summary && <p>{renderInline(summary)}</p>}
    </aside>
  );
}

function Table({ columns, rows, caption }: BlockOf<'table'>) {
  return (
    <table className={styles['table']}>
      {caption && <caption>{caption}</caption>}
      <thead>
        <tr>
          {columns.map((column, index) => (
            <th key={column} scope="col" data-figures={holdsFigures(rows, index)}>
              {column}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map(([name = '', ...cells]) => (
          <tr key={name}>
            <th scope="row">{renderInline(name)}</th>
            {cells.map((cell, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: columns never change places
              <td key={index} data-figures={holdsFigures(rows, index + 1)}>
                {renderInline(cell)}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

/**
 * Whether a column is aligned at the right, because it contains only figures. The first column
 * never is.
 */
function holdsFigures(rows: BlockOf<'table'>['rows'], column: number): boolean {
  return column > 0 && rows.every((row) => /^[^\p{L}]*$/u.test(row[column] ?? ''));
}
