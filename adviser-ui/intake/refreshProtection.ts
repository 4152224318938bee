import type {
  IntakeCandidate,
  IntakeSession,
} from '#archive-parser/records/intake/intakeSessionBody.ts';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord, ownMember } from '#engine/foundation/jsonValues.ts';
import { parseTarget, readAtPath } from '#engine/imports/planTargets.ts';
import type { RefreshProtectionEntry } from '#planner-ui/import/refreshProtection.tsx';

/**
 * The accounts of `currentPlan` that a broker's file changes only if the user allows it, because an
 * adviser has overridden the account, its balance or its cost basis in an approved intake. If
 * several intakes contain the same account, the one approved last decides.
 */
export function protectedAccountsForPlan(
  sessions: readonly Pick<IntakeSession, 'approvedAtIso' | 'draftPlanJson' | 'candidates'>[],
  currentPlan: unknown,
): readonly RefreshProtectionEntry[] {
  const contests = { whole: new Map<string, Contest>(), costBasis: new Map<string, Contest>() };
  for (const { approvedAtIso, draftPlanJson, candidates } of sessions) {
    const draft = approvedAtIso === undefined ? undefined : parseJson(draftPlanJson);
    if (approvedAtIso === undefined || draft === undefined) continue;
    for (const candidate of candidates) {
      const spokenFor = resolveCandidate(candidate, draft);
      const contest = { approvedAtIso, protect: candidate.decision.state === 'overridden' };
      for (const scope of spokenFor?.scopes ?? []) {
        for (const accountId of spokenFor?.accountIds ?? []) {
          if (outranks(contest, contests[scope].get(accountId))) {
            contests[scope].set(accountId, contest);
          }
        }
      }
    }
  }
  const accounts = isPlainRecord(currentPlan) ? ownMember(currentPlan, 'accounts') : undefined;
  const ids = Array.isArray(accounts) ? accounts.map(idOf) : [];
  return [...new Set(ids)].flatMap((accountId): RefreshProtectionEntry[] => {
    if (accountId === null) return [];
    if (contests.whole.get(accountId)?.protect) return [{ accountId }];
    return contests.costBasis.get(accountId)?.protect ? [{ accountId, field: 'costBasis' }] : [];
  });
}

/** Whether an approved intake protects an account, and when the intake was approved. */
interface Contest {
  readonly approvedAtIso: string;
  readonly protect: boolean;
}

function outranks(contest: Contest, standing: Contest | undefined): boolean {
  if (!standing || contest.approvedAtIso > standing.approvedAtIso) return true;
  return contest.approvedAtIso === standing.approvedAtIso && (contest.protect || !standing.protect);
}

type Scope = 'whole' | 'costBasis';

/**
 * The accounts that a candidate is about, and the scopes on which it decides. Null unless it is
 * about an account, its balance or its cost basis.
 */
function resolveCandidate(
  { target, decision }: IntakeCandidate,
  draft: unknown,
): { readonly accountIds: readonly string[]; readonly scopes: readonly Scope[] } | null {
  const parsed = parseTarget(target);
  if (parsed?.kind !== 'record' && parsed?.kind !== 'arrayScalar') return null;
  const scopes = parsed.kind === 'record' ? SCOPES_OF_RECORD : SCOPES_OF_FIELD.get(parsed.key);
  if (parsed.array !== 'accounts' || !scopes) return null;
  const id = idOf(readAtPath(draft, `accounts[${parsed.index}]`));
  if (id === null) return null;
  const replacement =
    parsed.kind === 'record' ? idOf(parseJson(decision.overrideValue ?? '')) : null;
  return { accountIds: replacement === null ? [id] : [id, replacement], scopes };
}

const SCOPES_OF_RECORD: readonly Scope[] = ['whole', 'costBasis'];
const SCOPES_OF_FIELD: ReadonlyMap<string, readonly Scope[]> = new Map([
  ['balance', ['whole']],
  ['costBasis', ['costBasis']],
]);

function idOf(record: unknown): string | null {
  const id = isPlainRecord(record) ? record['id'] : null;
  return typeof id === 'string' && id !== '' ? id : null;
}
