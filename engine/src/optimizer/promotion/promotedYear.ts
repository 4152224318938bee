import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { selectedLogicalBalanceAccounts } from '../../model/accountIdentity.ts';
import {
  planDollarsToFlooredLedgerCents,
  planDollarsToLedgerCents,
} from '../../model/exactCents.ts';
import {
  asAccountId,
  asPersonId,
  asPositiveUsdCents,
  asUsdCents,
  type UsdCents,
} from '../../model/fieldKinds.ts';
import type { Plan } from '../../model/planSchema.ts';
import { formatCivilDate } from '../../params/civilDates.ts';
import type {
  AccountBalance,
  ConversionDraw,
} from '../../projection/annualPass/conversions/conversionAllocation.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import { ownedInYear, ownerSplit, type YearAllocation } from '../ownerSplit.ts';
import type { ConversionIntent, PromotionYear } from '../types/promotion.ts';

/** Divides a household's conversion in a year into conversions that name owner and accounts. */
export function promoteOneYear(
  plan: Plan,
  projected: YearResult,
  allocation: YearAllocation,
  candidateId: string,
): PromotionYear {
  const { year, desiredPlanDollars } = allocation;
  const winnerCents = asPositiveUsdCents(planDollarsToLedgerCents(desiredPlanDollars));
  const accounts = selectedLogicalBalanceAccounts(plan.accounts);
  const rothIraOf = (personId: string | null) =>
    accounts.find(
      (account) =>
        account.type === 'roth' &&
        account.kind === 'ira' &&
        account.inherited === undefined &&
        account.ownerPersonId === personId,
    );
  const split = ownerSplit(plan, ownedInYear(accounts, projected), allocation);
  if (split.status === 'refused') {
    return {
      year,
      winnerCents,
      allocatedCents: asUsdCents(0),
      trims: [],
      refusal: split.reason,
      intents: [],
    };
  }
  const storedOwnerOf = new Map(accounts.map(({ id, ownerPersonId }) => [id, ownerPersonId]));
  const drawsByOwner = Map.groupBy(split.draws, ({ source }) =>
    storedOwnerOf.get(source.account.id),
  );
  // Conversions from a late spouse's accounts still name that spouse, as the plan does, and go into
  // that spouse's Roth IRA. If there is none, they are left out. The survivor's own accounts do not
  // convert more instead, because they may not hold enough.
  const nameable = [...drawsByOwner].filter(([owner]) => rothIraOf(owner ?? null) !== undefined);
  const intents = nameable
    .map(([owner, draws]) => ({
      personId: asPersonId(owner),
      sourceAllocations: sourceAllocations(draws),
      destinationRothAccountId: asAccountId(rothIraOf(owner ?? null)?.id),
    }))
    .filter((conversion) => conversion.sourceAllocations.length > 0)
    .sort((a, b) => compareCodeUnits(a.personId, b.personId))
    .map(
      (conversion, index): ConversionIntent => ({
        kind: 'rothConversion',
        year,
        executionDate: formatCivilDate({ year, month: 12, day: 31 }),
        executionSequence: index + 1,
        requestedAmount: asPositiveUsdCents(centTotal(conversion.sourceAllocations)),
        ...conversion,
        provenance: { source: 'generator', sourceId: candidateId },
        taxFunding: { kind: 'noneExpected' },
      }),
    );
  const allocatedCents = centTotal(intents);
  return { year, winnerCents, allocatedCents, trims: split.trims, refusal: null, intents };
}

/**
 * Rounds down to the cent. Rounding up could take money that the account needs for a conversion in
 * a later year, which would then not be carried out at all.
 */
const sourceAllocations = (
  draws: readonly ConversionDraw<AccountBalance>[],
): ConversionIntent['sourceAllocations'] =>
  draws
    .map(({ source, amountPlanDollars }) => ({
      sourceAccountId: asAccountId(source.account.id),
      cents: planDollarsToFlooredLedgerCents(amountPlanDollars),
    }))
    .filter(({ cents }) => cents > 0)
    .map(({ sourceAccountId, cents }) => ({
      sourceAccountId,
      requestedAmount: asPositiveUsdCents(cents),
    }));

const centTotal = (parts: readonly { readonly requestedAmount: UsdCents }[]): UsdCents =>
  asUsdCents(parts.reduce((sum, { requestedAmount }) => sum + requestedAmount, 0));
