/*
 * Drives intake sessions through a test library, from creation through the decisions on each
 * candidate to approval, renewal and deletion. The helpers stage two starting points: clients
 * without a plan, and a plan from an approved return with a decided renewal waiting on it.
 * Operations answer with a value or a refusal; made takes the value out, and refused builds the
 * refusal to compare with. Plans are read back as JSON text, so the tests can show both what an
 * approval wrote and that a refused one wrote nothing.
 */
import { expect, test } from 'vitest';
import type { IntakeCreateRequest } from '#archive-parser/records/intake/intakeInputs.ts';
import {
  sampleIntake,
  sampleRenewal,
  sampleReturn,
} from '#archive-parser/records/testing/sampleIntake.ts';
import type { Plan } from '#engine/model/plan.ts';
import { ANN, made } from '../../testing/adoptedRun.ts';
import { decidedIntakeSession, finalTextOf } from '../../testing/approvedIntake.ts';
import { testLibrary } from '../../testing/testLibrary.ts';

const refused = (reason: string) => ({ ok: false, reason });
const ACCEPTED = { state: 'accepted' };

/**
 * Both clients are stored first, because creating an intake for a client without a row is refused
 * as not_found. planTexts is a function so that each call reads the plans as they are at that
 * moment.
 */
function libraryOfMiller() {
  const library = testLibrary();
  for (const id of ['miller', 'smith']) library.restoreClient({ id, name: id });
  const planTexts = () => library.listPlans().map(({ id }) => made(library.loadPlan(id)));
  return { library, planTexts };
}

/** A library with a plan from an approved tax return, and an intake that renews it. */
function libraryToRenew(figures = { wages: 95_000, agi: 97_500 }) {
  // The first intake has to be approved before the renewal can be built, since the renewal names
  // an existing plan. That plan has wages of 90,000 and an agi of 91,000, so the default figures
  // change both.
  const { library, planTexts } = libraryOfMiller();
  const first = decidedIntakeSession(library, sampleIntake('miller'));
  const { id: planId } = made(library.approveIntakeSession(first.id, finalTextOf(first)));
  const renewal = decidedIntakeSession(
    library,
    sampleRenewal('miller', planId, sampleReturn(figures)),
  );
  return { library, planTexts, planId, renewal };
}

test('an intake touches no plan before it is approved, and then writes what was seen', () => {
  const { library, planTexts } = libraryOfMiller();
  const request = sampleIntake('miller');
  const { id } = made(library.createIntakeSession(request, ANN));
  // Leaves one candidate undecided, so the next approval fails for that reason alone and not
  // because of its text.
  const [first, ...others] = request.candidates.map((candidate) => candidate.id);
  for (const other of others) made(library.setIntakeDecision(id, other, ACCEPTED));
  expect(library.approveIntakeSession(id, '{}')).toEqual(refused('invalid_state'));
  const decided = made(library.setIntakeDecision(id, first as string, ACCEPTED));
  const text = finalTextOf(decided);

  expect(library.approveIntakeSession(id, undefined)).toEqual(refused('invalid_input'));
  expect(library.approveIntakeSession(id, '{')).toEqual(refused('invalid_input'));
  // One trailing space makes a conflict although the JSON means the same: the text must match what
  // was reviewed character for character.
  expect(library.approveIntakeSession(id, `${text} `)).toEqual(refused('conflict'));
  // All decisions are made by now, so only the follow-up status can cause the next refusal.
  made(library.updateIntakeSession(id, { status: 'follow-up', followUpNote: 'Call them' }));
  expect(library.approveIntakeSession(id, text)).toEqual(refused('invalid_state'));
  made(library.updateIntakeSession(id, { status: 'in-review' }));
  expect([planTexts(), made(library.getIntakeSession(id)).status]).toEqual([[], 'in-review']);

  const plan = made(library.approveIntakeSession(id, text));
  expect(plan).toMatchObject({ clientId: 'miller', planWritten: true });
  expect(planTexts()).toEqual([text]);
  const closed = made(library.getIntakeSession(id));
  // Compares the whole session, so approval must leave the candidates and their decisions as they
  // were. Both times are equal to the plan's own update time.
  expect(closed).toEqual({
    ...decided,
    status: 'closed',
    followUpNote: 'Call them',
    updatedAtIso: plan.updatedAtIso,
    approvedAtIso: plan.updatedAtIso,
    approvedPlanId: plan.id,
  });
  // A closed session refuses a second approval, a new decision and a new status, but its follow-up
  // note can still be edited.
  expect(library.approveIntakeSession(id, text)).toEqual(refused('invalid_state'));
  expect(library.setIntakeDecision(id, first as string, ACCEPTED)).toEqual(
    refused('invalid_state'),
  );
  expect(library.updateIntakeSession(id, { status: 'open' })).toEqual(refused('invalid_state'));
  expect(library.updateIntakeSession(id, { followUpNote: '' })).toMatchObject({ ok: true });
  made(library.deleteIntakeSession(id));
  expect(planTexts()).toEqual([text]);
});

test('a draft takes the place of a plan of its client, and of nobody else', () => {
  const { library, planTexts } = libraryOfMiller();
  // All three intakes share this one draft. Miller's second approval therefore lands on the same
  // plan and leaves one earlier version behind, while the approval for smith meets a plan of
  // another client.
  const draft = sampleReturn();
  const approve = (clientId: string) => {
    const session = decidedIntakeSession(library, sampleIntake(clientId, draft));
    return {
      id: session.id,
      answer: library.approveIntakeSession(session.id, finalTextOf(session)),
    };
  };
  const { id: planId } = made(approve('miller').answer);
  expect(made(approve('miller').answer).id).toBe(planId);
  expect(library.listPlanVersions(planId)).toHaveLength(1);
  const stolen = approve('smith');
  expect(stolen.answer).toEqual(refused('conflict'));
  // The refused approval leaves the session open, so session and plan stay in step.
  expect(made(library.getIntakeSession(stolen.id)).status).toBe('open');
  expect(planTexts()).toHaveLength(1);
});

test('a renewal changes the chosen amounts of the plan that was reviewed', () => {
  const { library, planTexts, planId, renewal } = libraryToRenew();
  const [before] = planTexts();
  // A renewal takes its amounts from the session. Bringing any text is refused, even the plan's
  // current one.
  expect(library.approveIntakeSession(renewal.id, before)).toEqual(refused('invalid_input'));
  expect(made(library.approveIntakeSession(renewal.id, undefined))).toMatchObject({
    id: planId,
    planWritten: true,
  });
  // Each replace swaps one match: 90000 becomes 95000 and 91000 becomes 97500. Everything else in
  // the text has to stay identical.
  expect(planTexts()).toEqual([
    before?.replace('"annualGross":90000', '"annualGross":95000').replace('91000', '97500'),
  ]);
  expect(library.listPlanVersions(planId)).toHaveLength(1);
});

test('a renewal is refused once its plan has changed, and writes nothing where it changes nothing', () => {
  const edited = libraryToRenew();
  const plan = JSON.parse(edited.planTexts()[0] as string) as Plan;
  // Only the name changes here and no renewed amount, yet that is enough for a conflict.
  made(edited.library.savePlan({ json: JSON.stringify({ ...plan, name: 'Edited' }) }));
  const { renewal } = edited;
  expect(edited.library.approveIntakeSession(renewal.id, undefined)).toEqual(refused('conflict'));
  const request = sampleRenewal('miller', edited.planId);
  edited.library.deletePlan(edited.planId);
  expect(edited.library.createIntakeSession(request, ANN)).toEqual(refused('conflict'));

  // These figures equal the plan's amounts. The approval closes the session but writes no plan, so
  // no earlier version appears.
  const same = libraryToRenew({ wages: 90_000, agi: 91_000 });
  expect(made(same.library.approveIntakeSession(same.renewal.id, undefined))).toMatchObject({
    id: same.planId,
    planWritten: false,
  });
  expect(same.library.listPlanVersions(same.planId)).toEqual([]);
  expect(made(same.library.getIntakeSession(same.renewal.id)).status).toBe('closed');
});

test('another target asks for another decision', () => {
  const { library, renewal } = libraryToRenew();
  const { id, candidates } = renewal;
  const { id: candidateId, target, refresh } = candidates[0] as (typeof candidates)[number];
  const [option] = refresh?.targetOptions ?? [];
  // Gives the first candidate on success and the whole refusal otherwise, so one matcher style
  // serves both.
  const retarget = (path?: unknown) => {
    const changed = library.setIntakeRefreshTarget(id, candidateId, path);
    return changed.ok ? changed.value.candidates[0] : changed;
  };
  const decide = (overrideValue: string) =>
    library.setIntakeDecision(id, candidateId, { state: 'overridden', overrideValue }).ok;

  expect(retarget(option?.path)).toMatchObject({ decision: { state: 'accepted' } });
  expect(retarget('incomes[7].annualGross')).toEqual(refused('invalid_input'));
  // Blanks around an amount are accepted; a negative, an empty and a non-numeric one are refused.
  expect([' 12.5 ', '-1', '', 'much'].map(decide)).toEqual([true, false, false, false]);
  // Without a path the candidate renews nothing and its decision falls back to pending. The amount
  // 12.5, which passed above, is then refused.
  expect(retarget()).toMatchObject({ target, decision: { state: 'pending' } });
  expect(decide('12.5')).toBe(false);
  expect(retarget(option?.path)).toMatchObject({ refresh: { selectedTargetPath: option?.path } });
});

test('what the firm proposes has to come whole, and can only be applied or left', () => {
  const { library } = libraryOfMiller();
  const field = {
    id: 'f',
    label: 'State',
    role: 'household',
    key: 'state',
    requirement: 'required',
  };
  const template = { id: 't', name: 'Full service', serviceModel: '' };
  // This field has a default too, but the valid intake below proposes nothing for it and is still
  // accepted.
  const spouse = { ...field, id: 's', role: 'spouse', key: 'dob', defaultValue: '1970-01-01' };
  made(
    library.setFirmIntakeTemplates([
      { ...template, fields: [{ ...field, defaultValue: 'OH' }, spouse] },
    ]),
  );
  const request = sampleIntake('miller');
  const proposal = {
    id: 'firm-0',
    target: 'household.state',
    label: 'State (firm default)',
    detail: '',
    locator: { kind: 'none' as const, note: '' },
    confidence: 'assumed' as const,
    normalizedValue: 'KY',
    decision: { state: 'pending' as const },
    firmDefault: { value: 'OH' },
  };
  const create = (templateId: string | undefined, ...proposals: object[]) => {
    const candidates = [...request.candidates, ...proposals] as IntakeCreateRequest['candidates'];
    const value = { ...request, candidates, ...(templateId !== undefined && { templateId }) };
    return library.createIntakeSession(value, ANN);
  };
  // In order: the proposal is missing, the template is unknown, no template is named, the current
  // value is wrong, the firm's value differs from the template, the proposal is already decided,
  // and it comes twice under different ids.
  for (const intake of [
    create('t'),
    create('gone', proposal),
    create(undefined, proposal),
    create('t', { ...proposal, normalizedValue: 'OH' }),
    create('t', { ...proposal, firmDefault: { value: 'KY' } }),
    create('t', { ...proposal, decision: ACCEPTED }),
    create('t', proposal, { ...proposal, id: 'firm-1' }),
  ]) {
    expect(intake).toEqual(refused('invalid_input'));
  }
  const session = made(create('t', proposal));
  expect(session).toMatchObject({ templateId: 't', templateName: 'Full service' });
  // A rejection and a foreign value fail. The firm's own value OH and an acceptance both pass, the
  // second replacing the first.
  const decisions = [
    { state: 'rejected' },
    { state: 'overridden', overrideValue: 'IN' },
    { state: 'overridden', overrideValue: 'OH' },
    ACCEPTED,
  ];
  const decide = (decision: object) => library.setIntakeDecision(session.id, 'firm-0', decision).ok;
  expect(decisions.map(decide)).toEqual([false, false, true, true]);
});

test('a damaged intake stands behind the others, and can be deleted', () => {
  const { library } = libraryOfMiller();
  const request = sampleIntake('miller');
  const ids = ['first', 'second', 'third'].map(
    (sourceName) => made(library.createIntakeSession({ ...request, sourceName }, ANN)).id,
  );
  // Damages the newest intake, which would come first by age, so its last place shows that
  // unreadable ones are moved back.
  const damaged = ids[2] as string;
  // The cell of another row cannot be decrypted in this one.
  library
    .stmt(
      'UPDATE intake_sessions SET body = (SELECT body FROM intake_sessions WHERE id = ?) WHERE id = ?',
    )
    .run(ids[0] as string, damaged);
  const names = () => library.listIntakeSessions('miller').map(({ sourceName }) => sourceName);
  expect(names()).toEqual(['second', 'first', 'Unreadable intake']);
  expect(library.listIntakeSessions('smith')).toEqual([]);
  expect(library.getIntakeSession(damaged)).toEqual(refused('corrupted'));
  made(library.deleteIntakeSession(damaged));
  expect(library.deleteIntakeSession(damaged)).toEqual(refused('not_found'));
  expect(names()).toEqual(['second', 'first']);
});

test('an intake that no backup could hold is refused, and so is one that nobody received', () => {
  const { library } = libraryOfMiller();
  const request = sampleIntake('miller');
  // Each é is one character but two bytes in UTF-8, so this detail takes 1,920,000 bytes. The size
  // of a new session is measured in bytes.
  const accents = { label: 'Page 1', detail: 'é'.repeat(960_000) };
  // A default parameter replaces only undefined, so an explicit null still arrives as a missing
  // reviewer.
  const create = (changes: object, reviewer: string | null = ANN) =>
    library.createIntakeSession({ ...request, ...changes }, reviewer);
  expect(create({ notes: [accents] })).toEqual(refused('invalid_input'));
  expect(create({ draftPlanJson: '{' })).toEqual(refused('invalid_input'));
  expect(create({}, null)).toEqual(refused('invalid_input'));
  expect(create({ clientId: 'gone' })).toEqual(refused('not_found'));
});
