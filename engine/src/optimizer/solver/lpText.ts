/** A linear program. Variables without a bound are 0 or more, those in `binaries` 0 or 1. */
export interface LinearProgram {
  readonly maximize: readonly Term[];
  readonly rows: readonly Row[];
  readonly fixed: readonly Term[];
  readonly upperBounds: readonly Term[];
  readonly binaries: readonly string[];
}

export type Term = readonly [variable: string, value: number];

export type Row = readonly [
  name: string,
  terms: readonly Term[],
  sense: '>=' | '<=' | '=',
  rightHandSide: number,
];

/** Writes a program in the CPLEX LP format. The same program gives the same text. */
export function lpText({ maximize, rows, fixed, upperBounds, binaries }: LinearProgram): string {
  return [
    'Maximize',
    ` obj: ${sumText(maximize)}`,
    'Subject To',
    ...rows.map(([name, terms, sense, side]) => ` ${name}: ${sumText(terms)} ${sense} ${side}`),
    'Bounds',
    ...fixed.map(([variable, value]) => ` ${variable} = ${value}`),
    ...upperBounds.map(([variable, most]) => ` 0 <= ${variable} <= ${most}`),
    'Binaries',
    ` ${binaries.join(' ')}`,
    'End',
  ].join('\n');
}

const sumText = (terms: readonly Term[]): string =>
  terms
    .filter(([, coefficient]) => coefficient !== 0)
    .map(([variable, coefficient]) => {
      return `${coefficient < 0 ? '-' : '+'} ${Math.abs(coefficient)} ${variable}`;
    })
    .join(' ');
