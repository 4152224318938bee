import type { ParameterPack } from '#engine/params/lawPack.ts';
import { LATEST_PACK_YEAR, packForYear } from '#engine/params/packForYear.ts';

// The law figures for articles. Do not type the law's dollar amounts into an article, because they
// would become outdated when the law changes.

export const LAW_YEAR: number = LATEST_PACK_YEAR;
export const LAW: ParameterPack = packForYear(LAW_YEAR).pack;
