import { Notice } from '../../kit/Notice.tsx';

interface ListNoticeProps {
  readonly kind: 'warn' | 'bad';
  readonly title: string;
  readonly items: readonly string[];
}

/** A notice with a title and a list of reasons. */
export function ListNotice({ kind, title, items }: ListNoticeProps) {
  return (
    <Notice kind={kind}>
      <strong>{title}</strong>
      <ul>
        {items.map((item) => (
          <li key={item}>{item}</li>
        ))}
      </ul>
    </Notice>
  );
}
