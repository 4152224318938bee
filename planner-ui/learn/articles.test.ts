import { expect, test } from 'vitest';
import { PARAMETER_PROVENANCE } from '#engine/params/provenance.ts';
import { citationHref } from '../editor/accounts/legalCitations.ts';
import type { PageRecord } from '../routes/pageRecord.ts';
import { SOURCES } from './articles/sources.ts';
import type { ArticleBlock, LearnArticle } from './articleTypes.ts';
import { loadArticleBody } from './bodyLoaders.ts';
import { LEARN } from './learnLinks.ts';
import type { Picture } from './pictures/kinds.ts';
import { ARTICLES, getArticle, searchArticles } from './registry.ts';

const PAGES = Object.values(
  import.meta.glob<PageRecord>('../**/page.ts', { eager: true, import: 'page' }),
);
const BODY_SOURCES = Object.entries(
  import.meta.glob<string>('./bodies/**/*.ts', { eager: true, query: '?raw', import: 'default' }),
).map(([path, source]) => ({ slug: path.slice('./bodies/'.length, -'.ts'.length), source }));
const PICTURES = Object.keys(import.meta.glob('../public/learn/images/*.webp')).map((path) =>
  path.slice('../public/learn/images/'.length),
);
const DRAWN = import.meta.glob<Picture>(['./pictures/*.ts', '!./pictures/kinds.*'], {
  eager: true,
  import: 'picture',
});

const written = ARTICLES.filter(({ isPlanned }) => !isPlanned);

test('no link leads to an article that is not there', () => {
  const linked = [
    ...Object.values(LEARN).map(({ slug }) => slug),
    ...PAGES.flatMap(({ articles = [] }) => articles),
    ...ARTICLES.flatMap(({ relatedArticles }) => relatedArticles),
  ];
  expect(linked.filter((slug) => !getArticle(slug))).toEqual([]);
  expect(new Set(ARTICLES.map(({ slug }) => slug)).size).toBe(ARTICLES.length);
});

test.each(BODY_SOURCES)(
  '$slug names no amount that could fall behind the law or the examples',
  ({ slug, source }) => {
    expect(source.match(/.*\$\d.*/g) ?? []).toEqual([]);
    // The articles on examples share their modules.
    if (slug.startsWith('example')) return;
    const article = getArticle(slug);
    expect(article).toBeDefined();
    if (source.includes('lawFigures')) expect(article?.review).toBe('annual');
  },
);

test.each(written)('$slug can be read', async (article) => {
  const body = await bodyOf(article);
  expect(body.length).toBeGreaterThan(0);
  expect(article.relatedArticles).not.toContain(article.slug);
  expect(body.flatMap(problemsOf)).toEqual([]);
});

test('each picture stands in an article', async () => {
  const bodies = await Promise.all(written.map(bodyOf));
  const shown = bodies.flat().map((block) => block.type === 'figure' && block.image?.src);
  expect(PICTURES.filter((picture) => !shown.includes(picture))).toEqual([]);
});

async function bodyOf({ slug, blocks }: LearnArticle): Promise<readonly ArticleBlock[]> {
  return blocks ?? (await loadArticleBody(slug)) ?? [];
}

/** Lists what the page would not show as intended. */
function problemsOf(block: ArticleBlock): string[] {
  const text = JSON.stringify(block);
  const problems = [...text.matchAll(/\]\((\/[^)]*)\)/g)]
    .map(([, address = '']) => address)
    .filter((address) => !isPage(address));
  if (/undefined|NaN|—/.test(text)) problems.push(text);
  if (block.type === 'figure' && block.image) {
    const { src } = block.image;
    const drawn = DRAWN[`./pictures/${src.replace('.webp', '.ts')}`];
    if (!PICTURES.includes(src)) problems.push(src);
    if (drawn && drawn.alt !== block.alt) problems.push(`${src} is described as another picture`);
  }
  if (block.type === 'table' && block.rows.some((row) => row.length !== block.columns.length)) {
    problems.push(`A row of "${block.columns.join(', ')}" has more or fewer cells`);
  }
  return problems;
}

function isPage(address: string): boolean {
  const [path = ''] = address.split('#');
  const slug = path.replace(/^\/learn\//, '');
  return PAGES.some((page) => page.address === path) || getArticle(slug) !== undefined;
}

test('articles cite the documents from which the planner has its law', () => {
  const urlOf = (id: string) => PARAMETER_PROVENANCE.find((source) => source.id === id)?.url;
  expect(SOURCES).toMatchObject({
    incomeTax: urlOf('federal-income-tax'),
    retirementPlanLimits: urlOf('retirement-plan-limits'),
    pensionsAndAnnuities: urlOf('annuity-multiples'),
    premiumCredit: urlOf('premium-tax-credit'),
    medicarePremiums: urlOf('medicare-irmaa'),
    socialSecurityWageBase: urlOf('social-security'),
    lifeExpectancy: urlOf('period-life-table'),
    realYields: urlOf('real-yield-curve'),
    taxedBenefits: citationHref('IRC §86'),
    homeSales: citationHref('IRC §121'),
    healthSavingsAccounts: citationHref('IRC §223'),
    netInvestmentIncomeTax: citationHref('IRC §1411'),
  });
});

test.each([
  ['when can I get my money without penalty', 'rule-of-55-and-72t'],
  ['72(t)', 'rule-of-55-and-72t'],
  ['IRMAA', 'irmaa-two-year-lookback'],
  ['sequence risk', 'sequence-of-returns-risk'],
  ["widow's penalty", 'widows-penalty-and-survivor-brackets'],
])('"%s" finds %s first', (query, slug) => {
  expect(searchArticles(query)[0]?.slug).toBe(slug);
});

test('a question of small words alone finds nothing', () => {
  expect(searchArticles('how can I')).toEqual([]);
});
