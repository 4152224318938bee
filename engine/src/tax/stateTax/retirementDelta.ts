import type { StateRecord } from '../../params/state/stateRecord.ts';
import type { StateSourceKind } from '../pensionSourceKinds.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import { bucketExclusion } from './bucketExclusion.ts';
import { includedAmount, isMilitarySource, RAILROAD_KINDS } from './distributionRows.ts';
import { militaryRetirementSubtraction } from './militarySubtraction.ts';
import { emptyLeafAdjustment } from './stateAdjustment.ts';
import { arkansasRetirementDelta } from './states/arkansas.ts';
import { californiaMilitaryExclusions } from './states/california.ts';
import { coloradoRetirementDelta } from './states/colorado.ts';
import { delawareRetirementDelta } from './states/delaware.ts';
import { districtOfColumbiaRetirementDelta } from './states/districtOfColumbia.ts';
import { idahoRetirementDelta } from './states/idaho.ts';
import { iowaRetirementDelta } from './states/iowa.ts';
import { kansasRetirementDelta } from './states/kansas.ts';
import { louisianaRetirementDelta } from './states/louisiana.ts';
import { marylandRetirementDelta } from './states/maryland.ts';
import { massachusettsRetirementDelta } from './states/massachusetts.ts';
import { missouriRetirementDelta } from './states/missouri.ts';
import { newJerseyRetirementDelta } from './states/newJersey.ts';
import {
  rhodeIslandMilitaryServicePensionModification,
  rhodeIslandPensionModificationAllowed,
} from './states/rhodeIsland.ts';
import { southCarolinaRetirementDelta } from './states/southCarolina.ts';
import { utahRetirementDelta } from './states/utah.ts';
import { vermontRetirementDelta } from './states/vermont.ts';
import { virginiaRetirementDelta } from './states/virginia.ts';
import { westVirginiaRetirementDelta } from './states/westVirginia.ts';
import type {
  RetirementDeltaContext,
  StateAdjustment,
  StateRetirementYear,
  StateTaxOptions,
} from './stateTaxTypes.ts';

/** What a state's law for retirement income takes off the income that those rows put in. */
export function characterizedRetirementDelta(
  record: StateRecord,
  rows: readonly RetirementDistributionFact[],
  agesAlive: readonly number[],
  { householdFacts }: StateTaxOptions,
  context: RetirementDeltaContext,
): StateAdjustment {
  const { code, militaryRetirementExclusion } = record;
  const delta = emptyLeafAdjustment();
  delta.taxableIncomeDelta -= railroadRetirementActSubtraction(
    rows,
    federalRailroadRetirementActKinds(code),
  );

  let remainingRows = rows;
  let militaryTotal = 0;
  if (militaryRetirementExclusion !== undefined) {
    const military = militaryRetirementSubtraction(
      militaryRetirementExclusion,
      rows,
      context.year,
      householdFacts?.ownerStateTaxFacts,
    );
    delta.taxableIncomeDelta -= military.subtracted;
    delta.warnings.push(...military.warnings);
    remainingRows = military.rows;
    militaryTotal = military.subtracted;
  }

  const ownDelta = STATE_DELTAS[code];
  if (ownDelta !== undefined) {
    return added(delta, ownDelta({ ...context, record, rows, remainingRows, householdFacts }));
  }
  if (code === 'CA' && record.californiaMilitaryExclusions !== undefined) {
    added(
      delta,
      californiaMilitaryExclusions(
        record.californiaMilitaryExclusions,
        context.joint,
        context.federal().agi,
        rows,
      ),
    );
  }
  let bucketRows = remainingRows;
  if (code === 'RI') {
    delta.taxableIncomeDelta -= rhodeIslandMilitaryServicePensionModification(rows);
    const config = record.rhodeIslandSocialSecurityModification;
    const allowed =
      config === undefined ||
      rhodeIslandPensionModificationAllowed({
        config,
        joint: context.joint,
        federalAgi: context.federal().agi,
      });
    if (!allowed) return delta;
    bucketRows = rows.filter((row) => row.sourceKind !== 'ira' && !isMilitarySource(row));
  }
  return added(delta, bucketExclusion(record, bucketRows, agesAlive, militaryTotal, context));
}

/** The states whose own law takes the place of the record's retirement rules. */
const STATE_DELTAS: Readonly<Record<string, (retirement: StateRetirementYear) => StateAdjustment>> =
  {
    AR: arkansasRetirementDelta,
    CO: coloradoRetirementDelta,
    DC: districtOfColumbiaRetirementDelta,
    DE: delawareRetirementDelta,
    IA: iowaRetirementDelta,
    ID: idahoRetirementDelta,
    KS: kansasRetirementDelta,
    LA: louisianaRetirementDelta,
    MA: massachusettsRetirementDelta,
    MD: marylandRetirementDelta,
    MO: missouriRetirementDelta,
    NJ: newJerseyRetirementDelta,
    SC: southCarolinaRetirementDelta,
    UT: utahRetirementDelta,
    VA: virginiaRetirementDelta,
    VT: vermontRetirementDelta,
    WV: westVirginiaRetirementDelta,
  };

function added(
  delta: ReturnType<typeof emptyLeafAdjustment>,
  { taxableIncomeDelta, warnings }: StateAdjustment,
): StateAdjustment {
  delta.taxableIncomeDelta += taxableIncomeDelta;
  delta.warnings.push(...warnings);
  return delta;
}

export function railroadRetirementActSubtraction(
  rows: readonly RetirementDistributionFact[],
  kinds: readonly StateSourceKind[],
): number {
  if (kinds.length === 0) return 0;
  let total = 0;
  for (const row of rows) if (kinds.includes(row.sourceKind)) total += includedAmount(row);
  return total;
}

/**
 * No state may tax a benefit of the Railroad Retirement Act: 45 U.S.C. § 231m. Listed are the states
 * whose own rules subtract them, with the kinds left to do.
 */
const RAILROAD_KINDS_LEFT: Readonly<Record<string, readonly StateSourceKind[]>> = {
  AR: [],
  CO: [],
  IA: [],
  KS: [],
  LA: [],
  MA: [],
  MO: [],
  UT: [],
  VT: [],
  VA: ['railroadTier2', 'railroadRetirementAct'],
  WV: ['railroadTier2', 'railroadRetirementAct'],
};

export function federalRailroadRetirementActKinds(code: string): readonly StateSourceKind[] {
  return RAILROAD_KINDS_LEFT[code] ?? RAILROAD_KINDS;
}
