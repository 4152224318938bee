import { expect, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { setMeta } from '../../sealedDatabase/libraryMeta.ts';
import { testLibrary } from '../testing/testLibrary.ts';

const FIELD = { id: 'f', label: 'Born on', role: 'primary', key: 'dob', requirement: 'required' };
const TEMPLATE = { id: 't', name: 'Full service', serviceModel: '', fields: [FIELD] };
const REFUSED = { ok: false, reason: 'invalid_input' };

test('a firm is stored trimmed, without what is blank, and only as it may be', () => {
  const library = testLibrary();
  expect(library.getFirmProfile()).toBeNull();
  const profile = { name: ' Hale & Co ', logoAlt: ' ', footerNote: ' Not\vadvice. ' };
  expect(library.setFirmProfile({ ...profile, colour: 'red' })).toMatchObject({ ok: true });
  expect(library.getFirmProfile()).toEqual({ name: 'Hale & Co', footerNote: 'Not\nadvice.' });

  const blocks = Array.from({ length: 100 }, (_, index) => `later-${index}`);
  for (const unfit of [
    { name: ' ' },
    { name: `${'n'.repeat(118)}   ` },
    { logoDataUri: 'data:image/svg+xml;base64,AAAA' },
    { logoDataUri: 'data:image/png;base64,AAAA\n' },
    { accentColor: 7 },
    { defaultPacket: { includedBlocks: blocks } },
  ]) {
    expect(library.setFirmProfile({ ...profile, ...unfit })).toEqual(REFUSED);
  }
  const includedBlocks = [...blocks.slice(1), 'disclosures'];
  expect(library.setFirmProfile({ ...profile, defaultPacket: { includedBlocks } }).ok).toBe(true);
});

test('templates are taken whole, and refused where two fields fill the same', () => {
  const library = testLibrary();
  const spouse = { ...FIELD, id: 's', role: 'spouse', defaultValue: '' };
  const template = { ...TEMPLATE, fields: [FIELD, spouse] };
  expect(library.setFirmIntakeTemplates([template])).toMatchObject({ ok: true });
  expect(library.getFirmIntakeTemplates()).toEqual({ ok: true, value: [template] });

  const fieldsOf = (...fields: object[]) => [{ ...TEMPLATE, fields }];
  for (const unfit of [
    [TEMPLATE, TEMPLATE],
    fieldsOf(FIELD, { ...FIELD, id: 'other' }),
    fieldsOf({ ...FIELD, role: 'household', key: 'people' }),
    fieldsOf({ ...FIELD, key: '__proto__' }),
    fieldsOf({ ...FIELD, key: 'constructor' }),
    fieldsOf({ ...FIELD, key: '1st' }),
  ]) {
    expect(library.setFirmIntakeTemplates(unfit)).toEqual(REFUSED);
  }
});

test('the packet of a plan goes with it, and keeps blocks of a later version', () => {
  const library = testLibrary();
  const config = {
    includedBlocks: ['from-a-later-version'],
    recommendations: [{ heading: ' A ', body: 'b', authoredBy: 'c', adoptedAtIso: null }],
  };
  expect(library.setPacketConfig('p', config)).toEqual({ ok: false, reason: 'not_found' });
  library.restoreClient({ id: 'lee', name: 'Lee' });
  const plan = { ...createEmptyPlan(), id: 'p' };
  library.savePlan({ json: JSON.stringify(plan), clientId: 'lee' });
  const stored = { ...config, recommendations: [{ heading: 'A', body: 'b', authoredBy: 'c' }] };
  expect(library.setPacketConfig('p', config)).toEqual({ ok: true, value: stored });
  expect(library.getPacketConfig('p')).toEqual(stored);
  library.deletePlan('p');
  expect(library.getPacketConfig('p')).toBeNull();
});

test('a damaged setting is never taken for one that was not made', () => {
  const library = testLibrary();
  const damage = (key: string, text: string) =>
    setMeta(library, key, library.sealCiphertext('meta', key, 'value', text));
  damage('firm_profile', '[]');
  damage('backup_settings', 'no JSON');
  damage('packet:p', '{}');
  damage('firm_intake_templates', '{"bodyVersion":2,"templates":[]}');
  expect(library.getFirmProfile).toThrow('invalid firm profile');
  expect(library.getBackupSettings).toThrow('invalid backup settings');
  expect(() => library.getPacketConfig('p')).toThrow('invalid packet config');
  expect(library.getFirmIntakeTemplates()).toEqual({ ok: false, reason: 'corrupted' });
});
