import type { LearnArticle } from './articleTypes.ts';
import { byListingOrder } from './listingOrder.ts';

/** Words that say nothing about a subject. People type them because they ask whole questions. */
const STOP_WORDS = new Set(
  (
    'a about am an and any are as at be been before but by can could do does for from get got had has have ' +
    'how i if im in into is it its just many may me more much my need of on one or our out over should so ' +
    'some than that the their them then there they this to up us want was we were what when where which ' +
    'who why will with without would you your'
  ).split(' '),
);

/**
 * Finds articles whose title, description or slug contains words of the query. Sorts them by how
 * many words were found, and then by how many of these are in the title.
 */
export function searchArticles(
  articles: readonly LearnArticle[],
  query: string,
): readonly LearnArticle[] {
  const wanted = wordsOf(query).filter((word) => !STOP_WORDS.has(word));
  const held = (text: string) => {
    const words = wordsOf(text);
    return wanted.filter((word) => words.some((other) => other.startsWith(word))).length;
  };
  return articles
    .map((article) => ({
      article,
      inAll: held(`${article.title} ${article.description} ${article.slug}`),
      inTitle: held(article.title),
    }))
    .filter(({ inAll }) => inAll > 0)
    .sort(
      (a, b) => b.inAll - a.inAll || b.inTitle - a.inTitle || byListingOrder(a.article, b.article),
    )
    .map(({ article }) => article);
}

/** "72(t)" is one word, and so is "widow's". */
function wordsOf(text: string): readonly string[] {
  return (
    text
      .toLowerCase()
      .replace(/[()'’]/g, '')
      .match(/[\p{L}\p{N}]+/gu) ?? []
  );
}
