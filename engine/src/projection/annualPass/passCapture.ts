/*
 * Defines the record in which a year's calculation notes amounts for later use, and creates an
 * empty one. The fields are read-only but the maps and lists in them are not, so they are filled
 * in place. Nothing here clears a record, so a fresh start needs a new one from
 * `createPassCapture`.
 */
import type {
  DeathBenefitDeposit,
  PropertySaleDeposit,
} from './property/propertyAndInsuranceClose.ts';

/**
 * What the second half of a year's calculation records for the cash-flow statement. Maps are keyed
 * by id.
 */
export interface PassCapture {
  readonly seppByAccountId: Map<string, { readonly take: number; readonly ownerPersonId: string }>;
  readonly hecmCoordinatedByProperty: Map<string, number>;
  readonly hecmBackstopByProperty: Map<string, number>;
  readonly annuityBasisReturnByAccountId: Map<string, number>;
  readonly rmdNontaxableByOwner: Map<string, number>;
  readonly seppNontaxableByAccountId: Map<string, number>;
  /**
   * A list, because a line may belong to an account or to a person, and no single id could key
   * both.
   */
  readonly penaltyLines: PenaltyLine[];
  readonly rothPoolTaxableOrdinaryByPersonId: Map<string, number>;
  readonly employerRothTaxableOrdinaryByAccountId: Map<string, number>;
  readonly hsaNonqualifiedOrdinaryByAccountId: Map<string, number>;
  readonly legacyPropertySaleDeposits: PropertySaleDeposit[];
  readonly deathBenefits: DeathBenefitDeposit[];
  readonly qcdExclusionFromRmdByOwner: Map<string, number>;
  readonly qcdOrdinaryFromRmdByOwner: Map<string, number>;
  readonly qcdExclusionBeyondRmdByOwner: Map<string, number>;
  readonly qcdOrdinaryBeyondRmdByOwner: Map<string, number>;
  /**
   * A list keeps two draws of one owner from one account as separate entries, which a map by owner
   * could not.
   */
  readonly qcdBeyondRmdCharacterByOccurrence: GiftDrawCharacter[];
  readonly aggregateConversionDraws: ConversionDrawCapture[];
}

/**
 * The penalty on early or non-medical withdrawals from one account, or on early ones from all Roth
 * IRAs of an owner.
 */
export type PenaltyLine = {
  /**
   * The class is not what tells which id is present: code must check `attribution` before it reads
   * `accountId` or `personId`.
   */
  readonly penaltyClass: 'traditionalEarly' | 'hsaNonMedical' | 'rothEarly';
  readonly amount: number;
} & (
  | { readonly attribution: 'account'; readonly accountId: string }
  | { readonly attribution: 'rothPool'; readonly personId: string }
);

export interface GiftDrawCharacter {
  readonly ownerId: string;
  readonly sourceAccountId: string;
  /** The part that is excluded from the year's income. */
  readonly exclusion: number;
  readonly ordinary: number;
}

/**
 * Source and destination are both recorded, so conversions from one account into two others stay
 * apart.
 */
export interface ConversionDrawCapture {
  readonly ownerPersonId: string;
  readonly sourceAccountId: string;
  readonly destinationAccountId: string;
  readonly amount: number;
  readonly nontaxable: number;
}

/**
 * Each call makes its own maps and lists; sharing them between two runs of a year would mix the
 * amounts of both.
 */
export function createPassCapture(): PassCapture {
  return {
    seppByAccountId: new Map(),
    hecmCoordinatedByProperty: new Map(),
    hecmBackstopByProperty: new Map(),
    annuityBasisReturnByAccountId: new Map(),
    rmdNontaxableByOwner: new Map(),
    seppNontaxableByAccountId: new Map(),
    penaltyLines: [],
    rothPoolTaxableOrdinaryByPersonId: new Map(),
    employerRothTaxableOrdinaryByAccountId: new Map(),
    hsaNonqualifiedOrdinaryByAccountId: new Map(),
    legacyPropertySaleDeposits: [],
    deathBenefits: [],
    qcdExclusionFromRmdByOwner: new Map(),
    qcdOrdinaryFromRmdByOwner: new Map(),
    qcdExclusionBeyondRmdByOwner: new Map(),
    qcdOrdinaryBeyondRmdByOwner: new Map(),
    qcdBeyondRmdCharacterByOccurrence: [],
    aggregateConversionDraws: [],
  };
}
