import type { DetectorContext, InsightEvidence } from '../card.ts';
import { advisoryDetector, type Finding } from '../detector.ts';
import { type EvidenceGap, evidenceGaps } from './evidenceGaps.ts';

const MOST_EVIDENCE = 5;

/** Points out facts that nobody entered although the projection's result depends on them. */
export const missingDataBasis = advisoryDetector({
  id: 'missing-data-basis',
  category: 'accounts-contributions',
  version: 1,
  find: findDefaults,
});

function findDefaults(ctx: DetectorContext): Finding | null {
  const gaps = evidenceGaps(ctx);
  if (gaps.length === 0) return null;
  const { title, rationale, qualitative } = textsFor(new Set(gaps.map(({ kind }) => kind)));
  return {
    title,
    rationale,
    impact: { qualitative },
    confidence: 'high',
    severity: 'info',
    evidence: shownEvidence(gaps),
    action: { kind: 'advisory' },
  };
}

function shownEvidence(gaps: readonly EvidenceGap[]): InsightEvidence[] {
  const left = gaps.length - MOST_EVIDENCE;
  return gaps.slice(0, MOST_EVIDENCE).map(({ evidence }, index) => {
    const isLast = left > 0 && index === MOST_EVIDENCE - 1;
    return isLast
      ? { ...evidence, label: `${evidence.label}...(${left} more not shown)` }
      : evidence;
  });
}

function textsFor(kinds: ReadonlySet<EvidenceGap['kind']>) {
  const hasBasis = kinds.has('basis');
  if (!kinds.has('dates')) {
    const title = 'Some tax-basis facts use planning defaults';
    return hasBasis ? { title, ...TAX_BASIS } : { title, ...PROPERTY_TIMING };
  }
  if (kinds.size === 1) {
    return {
      title: 'Some retirement-date facts use planning defaults',
      rationale:
        'Optional retirement-date fields currently default to assumptions that can change projected wages. Entering the real values makes the projection more exact.',
      qualitative:
        'The listed defaults may affect how long open-ended wages continue in the projection.',
    };
  }
  const title = 'Some tax-basis and retirement-date facts use planning defaults';
  return hasBasis
    ? {
        title,
        rationale:
          'Optional basis and retirement-date fields currently default to assumptions that can change taxes. Entering the real values makes the projection more exact.',
        qualitative:
          'The listed defaults may affect withdrawal taxation, Roth access, property-sale tax, or projected wages.',
      }
    : {
        title,
        rationale:
          'Optional property basis currently defaults to the legacy sale path (a cash-flow timing effect, not a modeled tax change), and optional retirement-date fields default to assumptions that can change projected wages. Entering the real values makes the projection more exact.',
        qualitative:
          'The listed defaults may affect when sale proceeds enter cash-flow sizing, or how long open-ended wages continue.',
      };
}

const TAX_BASIS = {
  rationale:
    'Optional basis fields currently default to assumptions that can change taxes. Entering the real values makes the projection more exact.',
  qualitative:
    'The listed defaults may affect withdrawal taxation, Roth access, or property-sale tax.',
};

const PROPERTY_TIMING = {
  rationale:
    'Optional property basis currently defaults to the legacy sale path (a cash-flow timing effect, not a modeled tax change). Entering the real values makes the projection more exact.',
  qualitative: 'The listed defaults may affect when sale proceeds enter cash-flow sizing.',
};
