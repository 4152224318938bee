import type { Option } from './option.ts';

const NAMES = `AL Alabama, AK Alaska, AZ Arizona, AR Arkansas, CA California, CO Colorado,
CT Connecticut, DE Delaware, DC District of Columbia, FL Florida, GA Georgia, HI Hawaii, ID Idaho,
IL Illinois, IN Indiana, IA Iowa, KS Kansas, KY Kentucky, LA Louisiana, ME Maine, MD Maryland,
MA Massachusetts, MI Michigan, MN Minnesota, MS Mississippi, MO Missouri, MT Montana, NE Nebraska,
NV Nevada, NH New Hampshire, NJ New Jersey, NM New Mexico, NY New York, NC North Carolina,
ND North Dakota, OH Ohio, OK Oklahoma, OR Oregon, PA Pennsylvania, RI Rhode Island,
SC South Carolina, SD South Dakota, TN Tennessee, TX Texas, UT Utah, VT Vermont, VA Virginia,
WA Washington, WV West Virginia, WI Wisconsin, WY Wyoming`;

/** The states and the District of Columbia, for choices between them. */
export const US_STATES: readonly Option<string>[] = NAMES.split(/,\s/).map((state) => ({
  value: state.slice(0, 2),
  label: state.slice(3),
}));

/** The name of a state. Returns `code` itself if it is unknown. */
export const usStateName = (code: string): string =>
  US_STATES.find(({ value }) => value === code)?.label ?? code;
