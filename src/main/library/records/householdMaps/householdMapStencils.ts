/*
 * Manages the stencils that a firm writes itself and resolves stencil ids for runs. The firm's
 * stencils are one list under one key, which `firmList` reads, limits and writes. Creation and
 * update both go through `build`, which turns raw input into a complete stencil or null. Built-in
 * stencils are not in that list: they are looked up first when an id is resolved, and their ids
 * are kept from the firm's own stencils.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  findBuiltInHouseholdMapStencil,
  isReservedBuiltInHouseholdMapStencilId,
} from '#archive-parser/records/householdMaps/builtInStencils.ts';
import {
  type HouseholdMapStencil,
  isHouseholdMapStencilList,
  namesConflict,
  sanitizeHouseholdMapStencilInput,
} from '#archive-parser/records/householdMaps/stencilRules.ts';
import { isActor, isRecordId, isRevision } from '#archive-parser/records/recordKinds.ts';
import { MAX_HOUSEHOLD_MAP_STENCILS } from '#archive-parser/records/recordLimits.ts';
import { isPlainRecord, type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';
import { LIBRARY_META_KEYS } from '../../../sealedDatabase/libraryMeta.ts';
import { firmList } from '../../database/firmList.ts';
import type { ImportOutcome } from '../../database/importRecords.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import { freshId } from '../../database/recordTable.ts';

type Stencils = readonly HouseholdMapStencil[];

/** The firm's own stencils: lists of prompts for conversations with households. */
export function householdMapStencilStore(port: StorePort) {
  const stencils = firmList(port, {
    key: LIBRARY_META_KEYS.householdMapStencils,
    member: 'stencils',
    store: 'household-map-stencils',
    unreadable: 'invalid firm household map stencils',
    maxItems: MAX_HOUSEHOLD_MAP_STENCILS,
    isList: isHouseholdMapStencilList,
  });

  /** Null if the input is invalid or its name conflicts with that of another stencil. */
  function build(
    input: unknown,
    others: Stencils,
    current?: HouseholdMapStencil,
  ): HouseholdMapStencil | null {
    const next = sanitizeHouseholdMapStencilInput(input);
    // On an update, `others` does not contain the stencil itself, so it can keep its name.
    if (!next || others.some(({ name }) => namesConflict(name, next.name))) return null;
    // Collects the given ids before any is drawn. If the first prompt has no id and the second has
    // `a`, the id drawn for the first cannot be `a`.
    const taken = new Set(next.prompts.map((prompt) => prompt.id));
    const prompts = next.prompts.map(({ id, ...prompt }) => {
      const own = id ?? freshId(port, (drawn) => !taken.has(drawn)) ?? '';
      // Also records drawn ids, so two new prompts in one input cannot share one.
      taken.add(own);
      return { id: own, ...prompt };
    });
    // A firm's stencil with a reserved id could be hidden by a built-in one, because
    // `resolveHouseholdMapStencil` looks there first.
    const isFree = (drawn: string) =>
      !isReservedBuiltInHouseholdMapStencilId(drawn) && !others.some(({ id }) => id === drawn);
    // An update keeps the id and counts on from the current revision; a new stencil starts at 0 +
    // 1 = 1.
    const stencil = {
      id: current?.id ?? freshId(port, isFree) ?? '',
      name: next.name,
      persona: next.persona,
      description: next.description,
      revision: (current?.revision ?? 0) + 1,
      updatedAtIso: port.now().toISOString(),
      prompts,
    };
    // Applies the same check as the stored list, here to a list of one, so that a stencil which
    // would make the list unreadable is not handed over.
    return isHouseholdMapStencilList([stencil]) ? stencil : null;
  }

  return {
    listHouseholdMapStencils: stencils.list,

    /** Finds a stencil among those that come with the program, then among the firm's own. */
    resolveHouseholdMapStencil(id: string): Answer<HouseholdMapStencil, 'corrupted' | 'not_found'> {
      const builtIn = findBuiltInHouseholdMapStencil(id);
      if (builtIn) return answer(builtIn);
      const listed = stencils.list();
      // A damaged list is reported as such, since it cannot show whether the stencil exists.
      if (!listed.ok) return listed;
      const stencil = listed.value.find((own) => own.id === id);
      return stencil ? answer(stencil) : refuse('not_found');
    },

    createHouseholdMapStencil(input: unknown, actor: string | null): Answer<HouseholdMapStencil> {
      if (!isPlainRecord(input) || !isActor(actor)) return refuse('invalid_input');
      // `build` runs as a callback, because it needs the other stencils of the list. Its null
      // reaches the caller as `invalid_input`.
      return stencils.add((others) => build(input, others));
    },

    /** `input` also contains `expectedRevision`, the revision that the user has seen. */
    updateHouseholdMapStencil(
      id: unknown,
      input: unknown,
      actor: string | null,
    ): Answer<HouseholdMapStencil> {
      if (!isRecordId(id) || !isPlainRecord(input) || !isActor(actor)) {
        return refuse('invalid_input');
      }
      // Taken out before `build`, which refuses content that still contains `expectedRevision`.
      const { expectedRevision, ...content } = input;
      if (!isRevision(expectedRevision)) return refuse('invalid_input');
      return stencils.replace(id, expectedRevision, (others, current) =>
        build(content, others, current),
      );
    },

    /** Imports one stencil from an archive. */
    importHouseholdMapStencil(entry: JsonRecord): ImportOutcome {
      // Archives cannot bring in a stencil under a reserved id, for the same reason that `build`
      // does not draw one.
      if (isReservedBuiltInHouseholdMapStencilId(stringField(entry, 'id'))) {
        return 'deliberatelySkipped';
      }
      return stencils.take(entry);
    },

    /** Deletes a stencil. Runs that were started from it keep their copy of the prompts. */
    deleteHouseholdMapStencil(id: unknown, expectedRevision: unknown): Answer<null> {
      if (!isRecordId(id) || !isRevision(expectedRevision)) return refuse('invalid_input');
      return stencils.discard(id, expectedRevision);
    },
  };
}
