import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  findBuiltInHouseholdMapStencil,
  isReservedBuiltInHouseholdMapStencilId,
} from '#archive-parser/records/builtInStencils.ts';
import { isActor, isRecordId, isRevision } from '#archive-parser/records/recordKinds.ts';
import { MAX_HOUSEHOLD_MAP_STENCILS } from '#archive-parser/records/recordLimits.ts';
import {
  type HouseholdMapStencil,
  isHouseholdMapStencilList,
  namesConflict,
  sanitizeHouseholdMapStencilInput,
} from '#archive-parser/records/stencilRules.ts';
import { isPlainRecord, type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';
import { orNull } from '../../database/corruptRecord.ts';
import { admitListed, type ImportOutcome } from '../../database/importRecords.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import { LIBRARY_META_KEYS } from '../../database/libraryMeta.ts';
import { freshId } from '../../database/recordTable.ts';
import { sealedSetting } from '../../database/sealedColumn.ts';

type Stencils = readonly HouseholdMapStencil[];

const FIRM_HOUSEHOLD_MAP_STENCILS_BODY_VERSION = 1;

/** The firm's own questions to households, one list that is always written whole. */
export function householdMapStencilStore(port: StorePort) {
  const stored = sealedSetting(port, LIBRARY_META_KEYS.householdMapStencils, {
    read: (value) => (isStencilsBody(value) ? value : null),
    unreadable: 'invalid firm household map stencils',
  });

  const listHouseholdMapStencils = (): Answer<Stencils, 'corrupted'> =>
    orNull(() => answer(stored.get()?.stencils ?? [])) ?? refuse('corrupted');

  /** The rule answers the list as it shall be, and what to answer with. */
  function change<Value>(
    rule: (stencils: Stencils) => Answer<{ readonly stencils: Stencils; readonly value: Value }>,
  ): Answer<Value> {
    return port.transact(() => {
      const current = listHouseholdMapStencils();
      if (!current.ok) return current;
      const changed = rule(current.value);
      if (!changed.ok) return changed;
      const { stencils, value } = changed.value;
      stored.set({ bodyVersion: FIRM_HOUSEHOLD_MAP_STENCILS_BODY_VERSION, stencils });
      return answer(value);
    });
  }

  /** Null where the input makes no stencil that may stand beside the others. */
  function build(
    input: unknown,
    others: Stencils,
    current?: HouseholdMapStencil,
  ): HouseholdMapStencil | null {
    const next = sanitizeHouseholdMapStencilInput(input);
    if (!next || others.some(({ name }) => namesConflict(name, next.name))) return null;
    const taken = new Set(next.prompts.map((prompt) => prompt.id));
    const prompts = next.prompts.map(({ id, ...prompt }) => {
      const own = id ?? freshId(port, (drawn) => !taken.has(drawn)) ?? '';
      taken.add(own);
      return { id: own, ...prompt };
    });
    const isFree = (drawn: string) =>
      !isReservedBuiltInHouseholdMapStencilId(drawn) && !others.some(({ id }) => id === drawn);
    const stencil = {
      id: current?.id ?? freshId(port, isFree) ?? '',
      name: next.name,
      persona: next.persona,
      description: next.description,
      revision: (current?.revision ?? 0) + 1,
      updatedAtIso: port.now().toISOString(),
      prompts,
    };
    return isHouseholdMapStencilList([stencil]) ? stencil : null;
  }

  /** The stencil that a caller has seen as it is now. */
  function find(stencils: Stencils, id: string, expectedRevision: number) {
    const stencil = stencils.find((listed) => listed.id === id);
    if (!stencil) return refuse('not_found');
    return stencil.revision === expectedRevision ? answer(stencil) : refuse('revision_conflict');
  }

  return {
    listHouseholdMapStencils,

    /** One that comes with the program, or else one of the firm. */
    resolveHouseholdMapStencil(id: string): Answer<HouseholdMapStencil, 'corrupted' | 'not_found'> {
      const builtIn = findBuiltInHouseholdMapStencil(id);
      if (builtIn) return answer(builtIn);
      const stencils = listHouseholdMapStencils();
      if (!stencils.ok) return stencils;
      const stencil = stencils.value.find((listed) => listed.id === id);
      return stencil ? answer(stencil) : refuse('not_found');
    },

    createHouseholdMapStencil(input: unknown, actor: string | null): Answer<HouseholdMapStencil> {
      if (!isPlainRecord(input) || !isActor(actor)) return refuse('invalid_input');
      return change((stencils) => {
        if (stencils.length >= MAX_HOUSEHOLD_MAP_STENCILS) return refuse('cap_reached');
        const value = build(input, stencils);
        return value ? answer({ stencils: [...stencils, value], value }) : refuse('invalid_input');
      });
    },

    /** The input also names the revision that it changes. */
    updateHouseholdMapStencil(
      id: unknown,
      input: unknown,
      actor: string | null,
    ): Answer<HouseholdMapStencil> {
      if (!isRecordId(id) || !isPlainRecord(input) || !isActor(actor)) {
        return refuse('invalid_input');
      }
      const { expectedRevision, ...content } = input;
      if (!isRevision(expectedRevision)) return refuse('invalid_input');
      return change((stencils) => {
        const current = find(stencils, id, expectedRevision);
        if (!current.ok) return current;
        const others = stencils.filter((listed) => listed !== current.value);
        const value = build(content, others, current.value);
        if (!value) return refuse('invalid_input');
        const next = stencils.map((listed) => (listed === current.value ? value : listed));
        return answer({ stencils: next, value });
      });
    },

    /** Takes over one stencil of an archive. */
    importHouseholdMapStencil(entry: JsonRecord): ImportOutcome {
      if (isReservedBuiltInHouseholdMapStencilId(stringField(entry, 'id'))) {
        return 'deliberatelySkipped';
      }
      return admitListed({
        store: 'household-map-stencils',
        entry,
        listed: listHouseholdMapStencils(),
        isList: isHouseholdMapStencilList,
        set: (stencils) =>
          stored.set({ bodyVersion: FIRM_HOUSEHOLD_MAP_STENCILS_BODY_VERSION, stencils }),
      });
    },

    /** Whoever has begun with it goes on with the questions as they were. */
    deleteHouseholdMapStencil(id: unknown, expectedRevision: unknown): Answer<null> {
      if (!isRecordId(id) || !isRevision(expectedRevision)) return refuse('invalid_input');
      return change((stencils) => {
        const current = find(stencils, id, expectedRevision);
        if (!current.ok) return current;
        const others = stencils.filter((listed) => listed !== current.value);
        return answer({ stencils: others, value: null });
      });
    },
  };
}

interface StencilsBody {
  readonly bodyVersion: number;
  readonly stencils: Stencils;
}

function isStencilsBody(value: unknown): value is StencilsBody {
  return (
    isPlainRecord(value) &&
    value['bodyVersion'] === FIRM_HOUSEHOLD_MAP_STENCILS_BODY_VERSION &&
    isHouseholdMapStencilList(value['stencils'])
  );
}
