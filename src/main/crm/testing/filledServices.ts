import { RedtailStandIn } from './redtailStandIn.ts';
import { WealthboxStandIn } from './wealthboxStandIn.ts';

const FAMILY_NAMES = [
  'Callahan',
  'Abernathy',
  'Bergstrom',
  'Castellano',
  'Delacroix',
  'Eastman',
  'Fairbanks',
  'Guerrero',
  'Hollis',
  'Ibrahim',
  'Jorgensen',
  'Kowalski',
  'Lindqvist',
  'Marchetti',
  'Nakamura',
  'Okafor',
  'Pemberton',
  'Quintero',
  'Rosenthal',
  'Sutherland',
];
const FIRST_NAMES = ['Maureen', 'Daniel', 'Ingrid', 'Marcus', 'Priya', 'Stephen', 'Teresa', 'Owen'];

const UPDATED_AT = '2026-11-02T14:30:00.000Z';

interface InventedFamily {
  readonly id: number;
  readonly name: string;
  readonly people: readonly {
    readonly id: number;
    readonly first: string;
    readonly last: string;
  }[];
}

/** Creates the same families each time, with two people in each. */
function inventedFamilies(count: number): InventedFamily[] {
  return Array.from({ length: count }, (_, index) => {
    const last = FAMILY_NAMES[index % FAMILY_NAMES.length] ?? '';
    const people = [0, 1].map((place) => ({
      id: 7_000_000 + index * 10 + place,
      first: FIRST_NAMES[(index + Math.floor(index / 20) + place) % FIRST_NAMES.length] ?? '',
      last,
    }));
    return { id: 9_000_000 + index, name: `${last} household`, people };
  });
}

export function filledRedtail(familyCount = 240): RedtailStandIn {
  const service = new RedtailStandIn();
  for (const { id, name, people } of inventedFamilies(familyCount)) {
    const family = { id, name, members: people.map((person) => ({ contact_id: person.id })) };
    for (const { id: contactId, first, last } of people) {
      service.contacts.push({
        id: contactId,
        first_name: first,
        last_name: last,
        updated_at: UPDATED_AT,
        family,
      });
      for (const fieldId of service.udfFields.keys()) service.fillIn(contactId, fieldId, '');
    }
  }
  return service;
}

export function filledWealthbox(familyCount = 240): WealthboxStandIn {
  const service = new WealthboxStandIn();
  service.contacts = inventedFamilies(familyCount).flatMap(({ id, name, people }) => [
    {
      id,
      type: 'Household' as const,
      name,
      updated_at: UPDATED_AT,
      members: people.map((person) => ({ id: person.id, type: 'Person' })),
    },
    ...people.map((person) => ({
      id: person.id,
      type: 'Person' as const,
      first_name: person.first,
      last_name: person.last,
      updated_at: UPDATED_AT,
    })),
  ]);
  return service;
}
