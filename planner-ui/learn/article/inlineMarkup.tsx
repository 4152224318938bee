import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { ExternalLink } from '../ExternalLink.tsx';

/** The groups are a link's label and address, bold text, code and italic text. */
const INLINE_PATTERN = /\[([^\]]+)\]\(([^)]+)\)|\*\*([^*]+)\*\*|`([^`]+)`|\*([^*\n]+)\*/g;

/** Renders text with links, bold, code and italic. Cannot render markup inside other markup. */
export function renderInline(text: string): readonly ReactNode[] {
  const pieces: ReactNode[] = [];
  let end = 0;
  for (const match of text.matchAll(INLINE_PATTERN)) {
    pieces.push(text.slice(end, match.index), markedUp(match));
    end = match.index + match[0].length;
  }
  return [...pieces, text.slice(end)].filter((piece) => piece !== '');
}

function markedUp({
  index,
  1: label,
  2: target = '',
  3: bold,
  4: code,
  5: italic,
}: RegExpExecArray) {
  if (bold) return <strong key={index}>{bold}</strong>;
  if (code) return <code key={index}>{code}</code>;
  if (italic) return <em key={index}>{italic}</em>;
  if (target.startsWith('/')) {
    return (
      <Link key={index} to={target}>
        {label}
      </Link>
    );
  }
  return (
    <ExternalLink key={index} href={target}>
      {label}
    </ExternalLink>
  );
}

export function paragraphs(md: string): readonly string[] {
  return md
    .split(/\n\s*\n/)
    .map((paragraph) => paragraph.trim())
    .filter((paragraph) => paragraph !== '');
}
