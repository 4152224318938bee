import type { CitedSource } from '../../form/HelpTip.tsx';

/** A citation as the source that a field's help links to. */
export function citedSource(citation: string): CitedSource | undefined {
  const url = citationHref(citation);
  return url === null ? undefined : { label: citation, url };
}

/** Where to read a section of the tax code or its regulations. Null for anything else. */
export function citationHref(citation: string): string | null {
  const [, regulation] = REGULATION.exec(citation) ?? [];
  if (regulation) return `https://www.ecfr.gov/current/title-26/section-${regulation}`;
  const [, statute] = STATUTE.exec(citation) ?? [];
  return statute ? `https://www.law.cornell.edu/uscode/text/26/${statute}` : null;
}

/** Brackets before the hyphen belong to the section (1.401(a)(9)-5), those after it do not. */
const REGULATION = /^(?:Treas\. Reg\.|26 CFR|eCFR) §?(\d+\.\w+(?:\(\w+\))*-\d+)/;

const STATUTE = /^IRC §?(\d+[A-Z]?)/;
