import { getArticle } from '../learn/registry.ts';
import type { SitePage } from './pageRecord.ts';

type Escape = Pick<SitePage, 'address' | 'title'>;

/**
 * Finds the page that somebody probably meant by an address such as "/plan/p1/examples", although
 * that page is not part of the plan.
 */
export function siteLevelEscapeOf(
  /** The part of the address after the plan's id. */
  splat: string,
  pages: readonly SitePage[],
): Escape | undefined {
  const [root, slug = ''] = splat.split('/').filter((segment) => segment !== '');
  const pageAt = (path: string) => pages.find(({ address }) => address === path);
  if (root !== 'learn') return pageAt(`/${root}`);
  const article = getArticle(slug);
  if (article) return { address: `/learn/${slug}`, title: article.title };
  return pageAt(`/learn/${slug}`) ?? pageAt('/learn');
}
