import { useRef, useState } from 'react';
import { Link } from 'react-router';
import { Button } from '../../kit/Button.tsx';
import { SearchField } from '../../kit/SearchField.tsx';
import pageStyles from '../article/ArticlePage.module.css';
import { ScrollToLearnTarget } from '../ScrollToLearnTarget.tsx';
import styles from './GlossaryPage.module.css';
import { GLOSSARY_TERMS, type GlossaryTerm } from './glossaryTerms.ts';

export function GlossaryPage() {
  const [text, setText] = useState('');
  const field = useRef<HTMLInputElement>(null);
  const filter = text.trim();
  const shown = GLOSSARY_TERMS.filter((term) => matches(term, filter));
  return (
    <article className={pageStyles['page']}>
      <ScrollToLearnTarget />
      <p>
        <Link to="/learn">← Learning Center</Link>
      </p>
      <header className={pageStyles['head']}>
        <h1>Glossary</h1>
        <p className={pageStyles['lede']}>
          Plain-language definitions of the terms and acronyms used across Corvanta.
        </p>
      </header>
      <SearchField
        ref={field}
        label="Filter terms"
        hint="Type part of a term or definition"
        text={text}
        onChange={setText}
      />
      <p role="status" className={styles['count']}>
        {countLine(filter, shown.length)}
      </p>
      {shown.length === 0 ? (
        <div className={styles['none']}>
          <p>No terms match “{filter}”.</p>
          <Button
            onClick={() => {
              setText('');
              field.current?.focus();
            }}
          >
            Clear filter
          </Button>
        </div>
      ) : (
        <dl className={styles['terms']}>
          {shown.map(({ id, term, expansion, definition }) => (
            <div key={id} id={id}>
              <dt>
                {term}
                {expansion && <span> ({expansion})</span>}
              </dt>
              <dd>{definition}</dd>
            </div>
          ))}
        </dl>
      )}
    </article>
  );
}

function matches({ term, expansion = '', definition }: GlossaryTerm, filter: string): boolean {
  const wanted = filter.toLowerCase();
  return [term, expansion, definition].some((text) => text.toLowerCase().includes(wanted));
}

function countLine(filter: string, shown: number): string {
  const all = GLOSSARY_TERMS.length;
  if (filter === '') return `${all} terms`;
  return shown === all ? `All ${all} terms match` : `${shown} of ${all} terms match`;
}
