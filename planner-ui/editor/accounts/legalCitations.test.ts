/*
 * Checks which citations get a link, and that the link holds the section alone, without paragraphs
 * or answer numbers.
 */
import { expect, test } from 'vitest';
import { citationHref } from './legalCitations.ts';

const REGULATIONS = 'https://www.ecfr.gov/current/title-26/section-';
const TAX_CODE = 'https://www.law.cornell.edu/uscode/text/26/';

// In 1.401(a)(9)-5(d)(1)(i) only the brackets after the hyphen go. The SECURE Act row has a
// section sign too, but lacks the IRC prefix.
test.each([
  ['26 CFR 1.408-8(c)', `${REGULATIONS}1.408-8`],
  ['26 CFR 54.4974-1(e)', `${REGULATIONS}54.4974-1`],
  ['eCFR §1.401(a)(9)-8(a)', `${REGULATIONS}1.401(a)(9)-8`],
  ['Treas. Reg. §1.401(a)(9)-5(d)(1)(i)–(ii)', `${REGULATIONS}1.401(a)(9)-5`],
  ['Treas. Reg. §1.408A-6, A-14(b)', `${REGULATIONS}1.408A-6`],
  ['IRC 4974(a), (e)', `${TAX_CODE}4974`],
  ['IRC §401(a)(9)(H)(i) via §408(a)(6)', `${TAX_CODE}401`],
  ['IRC §408A(d)', `${TAX_CODE}408A`],
  ['SECURE Act §401(b)(1)', null],
  ['Notices 2022-53/2023-54/2024-35', null],
  ['REG-103529-23', null],
])('finds where to read %s', (citation, href) => {
  expect(citationHref(citation)).toBe(href);
});
