/*
 * Runs each template of a table through `firstTemplateProblem` and then through the library's
 * `sanitizeFirmIntakeTemplates`, so that the form and the library must agree on what can be saved.
 * A row gives the pattern of the expected message, or null for a template that has to pass both.
 */
import { expect, test } from 'vitest';
import {
  type FirmIntakeTemplate,
  type FirmTemplateField,
  sanitizeFirmIntakeTemplates,
} from '#archive-parser/records/firm/intakeTemplateRules.ts';
import { firstTemplateProblem } from './intakeTemplateProblems.ts';

type Asked = Partial<Pick<FirmTemplateField, 'label' | 'role' | 'key'>>;

/**
 * The defaults are spread first, so an empty object asks for a valid field and each row states
 * only what differs. Two empty objects thus both point at the primary client's `dob`, the
 * duplicate case.
 */
function template(name: string, ...asked: readonly Asked[]): FirmIntakeTemplate {
  const fields = asked.map((field, place) => ({
    ...{ id: `field-${place}`, label: 'Date of birth', role: 'primary', key: 'dob' },
    ...{ requirement: 'required', ...field },
  }));
  return { id: name || 'none', name, serviceModel: '', fields } as FirmIntakeTemplate;
}

const notAFieldName = /is not a plan field name/;

test.each<[string, FirmIntakeTemplate, RegExp | null]>([
  ['no name', template(' '), /^Every template needs a name\.$/],
  ['no label', template('New', { label: ' ' }), /^New: every field needs a label\.$/],
  ['a leading digit', template('New', { key: '2fa' }), notAFieldName],
  ['blanks', template('New', { key: 'date of birth' }), notAFieldName],
  ['no key', template('New', { key: '' }), /^New: “\(empty\)” is not a plan field name/],
  ['what objects answer to', template('New', { key: 'constructor' }), /is a reserved name/],
  [
    'the list of people',
    template('New', { role: 'household', key: 'people' }),
    /^New: “people” names the household’s people list/,
  ],
  ['people of a person', template('New', { key: 'people' }), null],
  [
    'the same twice',
    template('New', {}, {}),
    /^New: two fields both ask for household\.people\[0\]\.dob\.$/,
  ],
  ['the same of both', template('New', {}, { role: 'spouse' }), null],
])('%s', (_what, asked, problem) => {
  // The nameless template comes second, so its message appears only if the search found nothing in
  // the first one and went on.
  const found = firstTemplateProblem([asked, template('')]);
  if (problem) expect(found).toMatch(problem);
  else expect(found).toBe('Every template needs a name.');
  // Of these templates, the library has to refuse exactly those in which `firstTemplateProblem`
  // finds a problem.
  expect(sanitizeFirmIntakeTemplates([asked]) === null).toBe(problem !== null);
});
