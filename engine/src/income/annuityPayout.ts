import type { Annuity, AnnuityPayoutForm } from '../model/guaranteedIncome.ts';

export interface AnnuityLives {
  readonly ownerAlive: boolean;
  readonly otherAlive: boolean;
  readonly anyAlive: boolean;
  readonly yearsSinceStart: number;
}

/** The fraction of its full payment that an annuity pays in a year. */
export function annuityPayoutFraction(form: AnnuityPayoutForm, lives: AnnuityLives): number {
  if (lives.ownerAlive) return 1;
  switch (form.kind) {
    case 'lifeOnly':
      return 0;
    case 'periodCertain':
      return lives.anyAlive && lives.yearsSinceStart < form.certainYears ? 1 : 0;
    case 'jointSurvivor':
      return lives.otherAlive ? form.survivorPct / 100 : 0;
  }
}

export function annuityPayoutForm({ payoutForm }: Readonly<Annuity>): AnnuityPayoutForm {
  return payoutForm ?? LIFE_ONLY;
}

const LIFE_ONLY: AnnuityPayoutForm = { kind: 'lifeOnly' };
