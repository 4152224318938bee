import { ExternalLink } from '../ExternalLink.tsx';
import { sourceLabel } from './sourceTexts.ts';

export function SourceList({ urls }: { readonly urls: readonly string[] }) {
  if (urls.length === 0) return null;
  return (
    <>
      <h3>Sources</h3>
      <ul>
        {urls.map((url) => (
          <li key={url}>
            <ExternalLink href={url} title={url}>
              {sourceLabel(url)}
            </ExternalLink>
          </li>
        ))}
      </ul>
    </>
  );
}
