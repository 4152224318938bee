import type { ParameterPack } from '#engine/params/lawPack.ts';
import { LATEST_PACK_YEAR, packForYear } from '#engine/params/packForYear.ts';

// What articles say of the law in figures. They never type one: it would stay behind when the law changes.

export const LAW_YEAR: number = LATEST_PACK_YEAR;
export const LAW: ParameterPack = packForYear(LAW_YEAR).pack;
