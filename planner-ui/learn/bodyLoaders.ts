import { EXAMPLE_PLANS } from '../examples/examplePlans.ts';
import type { ArticleBlock } from './articleTypes.ts';

type ArticleBody = readonly ArticleBlock[];
type BodyLoader = () => Promise<ArticleBody | undefined>;

const BODY_MODULES = import.meta.glob<ArticleBody>(
  ['./bodies/*.ts', '!./bodies/examplePlanBodies.ts'],
  { import: 'blocks' },
);

/** Functions that load the bodies of articles, by slug. */
const BODY_LOADERS: ReadonlyMap<string, BodyLoader> = new Map<string, BodyLoader>([
  ...Object.entries(BODY_MODULES).map(([path, load]) => [slugOf(path), load] as const),
  ...EXAMPLE_PLANS.map(({ learnSlug }) => [learnSlug, () => exampleBody(learnSlug)] as const),
]);

function slugOf(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1, -'.ts'.length);
}

/** The bodies of all articles on examples are in one module. */
async function exampleBody(slug: string): Promise<ArticleBody | undefined> {
  const { EXAMPLE_PLAN_BODIES } = await import('./bodies/examplePlanBodies.ts');
  return EXAMPLE_PLAN_BODIES[slug];
}

/** Loads the body of an article. Undefined if the article has no body module. */
export const loadArticleBody = sharedBodies(BODY_LOADERS);

export function hasArticleBody(slug: string): boolean {
  return BODY_LOADERS.has(slug);
}

/**
 * The returned function gives the same promise for a slug each time, because a page asks for it
 * again at every render. After a failure, it loads the body again.
 */
export function sharedBodies(
  loaders: ReadonlyMap<string, BodyLoader>,
): (slug: string) => Promise<ArticleBody | undefined> {
  const inFlight = new Map<string, Promise<ArticleBody | undefined>>();
  return (slug) => {
    const known = inFlight.get(slug);
    if (known) return known;
    const body = loaders.get(slug)?.() ?? Promise.resolve(undefined);
    inFlight.set(slug, body);
    body.catch(() => {
      if (inFlight.get(slug) === body) inFlight.delete(slug);
    });
    return body;
  };
}
