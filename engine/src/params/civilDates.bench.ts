import { ordinaryFederalFilingDeadline, parseCivilIsoDate } from './civilDates.ts';

export const benches = {
  'civil date read from its text': () => parseCivilIsoDate('1961-02-28'),
  'filing deadline of a tax year': () => ordinaryFederalFilingDeadline(2027),
};
