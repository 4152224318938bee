/*
 * Holds Iowa's questions as read-only data: amounts and yes-or-no elections for the alternate tax,
 * a standing question on dependency, and two questions about a survivor's pension. Each entry
 * pairs wording for the reader with the name of the fact that its answer fills, so the fact
 * strings act as keys and the labels do not.
 */
import type {
  PensionQuestion,
  StandingQuestion,
  WorksheetQuestion,
} from '../../worksheet/question.ts';

export const iowaWorksheet: readonly WorksheetQuestion[] = [
  { kind: 'amount', fact: 'iowaTestNetIncome', label: 'Iowa alternate tax net income' },
  {
    kind: 'amount',
    fact: 'iowaCombinedSpouseTestNetIncome',
    label: 'Iowa combined spouse net income',
  },
  { kind: 'amount', fact: 'iowaSpouseTaxableIncome', label: 'Iowa spouse taxable income' },
  { kind: 'amount', fact: 'iowaClaimantTestNetIncome', label: 'Iowa claimant net income' },
  { kind: 'yesNo', fact: 'iowaSpouseNolCarryElection', label: 'Iowa spouse NOL carry election' },
  { kind: 'yesNo', fact: 'iowaClaimedAsDependent', label: 'Iowa claimed as dependent' },
  { kind: 'yesNo', fact: 'iowaClaimantJointThreshold', label: 'Iowa joint threshold election' },
  { kind: 'yesNo', fact: 'iowaSeniorForThreshold', label: 'Iowa senior for threshold' },
  {
    kind: 'yesNo',
    fact: 'iowaAlternateTaxFactsComplete',
    label: 'Iowa alternate tax facts complete',
  },
  { kind: 'yesNo', fact: 'iowaAlternateTaxEligible', label: 'Iowa alternate tax eligible' },
];

/**
 * Settles the same iowaClaimedAsDependent that the worksheet asks as a yes-or-no, so the two
 * strings must stay equal for one answer to serve both.
 */
export const iowaStandingQuestions: readonly StandingQuestion[] = [
  {
    kind: 'claimedAsDependent',
    settles: 'iowaClaimedAsDependent',
    label: 'Someone can claim you as a dependent',
  },
];

export const iowaPensionQuestions: readonly PensionQuestion[] = [
  { fact: 'decedentWouldQualify', label: 'Decedent would qualify (Iowa survivor)' },
  { fact: 'survivorInsurableInterest', label: 'Survivor has insurable interest (Iowa)' },
];
