/** The month in which the law data was compiled, as shown to users. */
export const PARAMETER_DATA_AS_OF = 'June 2026';

export const PARAMETER_DATA_BASIS = '2025 published federal and state rules';
