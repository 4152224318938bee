import type { RetirementRule, StatePack, StateRecord } from './stateRecord.ts';

/** A record as the tables write it: one retirement rule, before it is split into two buckets. */
export interface AuthoredStateRecord
  extends Omit<StateRecord, 'retirementPrivate' | 'retirementPublic' | 'retirementRuleShared'> {
  readonly retirement: RetirementRule;
}

export interface AuthoredStatePack {
  readonly year: number;
  readonly states: Readonly<Record<string, AuthoredStateRecord>>;
}

/**
 * States that treat public pensions apart from private retirement income. In Arizona, Nebraska,
 * North Dakota and Ohio the law exempts fewer of them.
 */
export const PUBLIC_PENSION_OVERRIDES: Readonly<Record<string, RetirementRule>> = {
  AL: { kind: 'full' },
  AZ: { kind: 'full' },
  HI: { kind: 'full' },
  KS: { kind: 'full' },
  LA: { kind: 'full' },
  MA: { kind: 'full' },
  ND: { kind: 'full' },
  NE: { kind: 'full' },
  NY: { kind: 'full' },
  OH: { kind: 'full' },
};

export function splitRetirementBuckets({ year, states }: AuthoredStatePack): StatePack {
  const split = Object.entries(states).map(([code, { retirement, ...record }]) => {
    const publicRule = PUBLIC_PENSION_OVERRIDES[code];
    return [
      code,
      {
        ...record,
        retirementPrivate: retirement,
        retirementPublic: publicRule ?? retirement,
        retirementRuleShared: publicRule === undefined,
      },
    ] as const;
  });
  return { year, states: Object.fromEntries(split) };
}
