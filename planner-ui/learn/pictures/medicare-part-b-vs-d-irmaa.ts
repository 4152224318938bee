import { bad, parts } from './kinds.ts';

export const picture = parts('What a high income adds to Medicare', [
  '',
  [80, bad('for doctors (Part B)')],
  [20, bad('medicines (Part D)')],
]);
