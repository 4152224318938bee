import type { Benches } from './bench.ts';

/**
 * Prints the milliseconds that one of a file's `firstCalls` takes. `bench.ts` starts this script
 * for each call.
 */

const [file = '', name = ''] = process.argv.slice(2);
const { firstCalls } = (await import(file)) as { readonly firstCalls: Benches };
const start = performance.now();
firstCalls[name]?.();
console.log(performance.now() - start);
