import { getArticle } from '../learn/registry.ts';
import type { SitePage } from './pageRecord.ts';

type Escape = Pick<SitePage, 'address' | 'title'>;

/** The page that an address under a plan was meant for, though it is no part of the plan. */
export function siteLevelEscapeOf(
  /** What follows the plan's id in an address that names no section. */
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
