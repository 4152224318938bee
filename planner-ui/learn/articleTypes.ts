/**
 * What the author enters about an article. Its body is in `blocks` or in a module in `bodies/`.
 * Without a body, the article counts as planned.
 */
export interface ArticleRecord {
  /**
   * Names the article in its address. The module of its body also has this name, except for
   * articles on examples, which share one.
   */
  readonly slug: string;
  readonly title: string;
  readonly description: string;
  readonly priority?: ArticlePriority;
  /** The example plan that the article is about. */
  readonly exampleId?: string;
  readonly blocks?: readonly ArticleBlock[];
  /** The slugs of other articles on the subject. */
  readonly relatedArticles: readonly string[];
  readonly sourceUrls: readonly string[];
  readonly review: ReviewCadence;
  /** The date on which somebody last checked the article. */
  readonly lastReviewed: string;
}

export type ArticlePriority = 'start' | 'core' | 'deeper';

/**
 * When an article has to be read again: each year, when its law changes, or only when the planner
 * changes.
 */
type ReviewCadence = 'annual' | 'rule-change' | 'stable';

/** The record of an article, with its category and whether it is written. */
export interface LearnArticle extends ArticleRecord {
  /** The id of the article's category. */
  readonly category: string;
  /** Announced, but not written yet. */
  readonly isPlanned: boolean;
}

export interface LearnCategory {
  readonly id: string;
  readonly label: string;
  readonly blurb: string;
}

export interface ArticleCategory extends LearnCategory {
  readonly articles: readonly ArticleRecord[];
}

/**
 * The texts named `md` or `summary`, the items of lists and the cells of tables may contain links,
 * bold, code and italic.
 */
export type ArticleBlock =
  | { readonly type: 'heading'; readonly text: string; readonly level?: 2 | 3 }
  | { readonly type: 'prose'; readonly md: string }
  | { readonly type: 'list'; readonly items: readonly string[]; readonly ordered?: boolean }
  | { readonly type: 'callout'; readonly md: string; readonly tone?: 'note' | 'warn' }
  | {
      readonly type: 'figure';
      readonly alt: string;
      readonly caption: string;
      readonly sourceNote?: string;
      readonly chartId?: string;
      readonly image?: { readonly src: string };
    }
  | {
      readonly type: 'formula';
      readonly expression: string;
      readonly where?: readonly { readonly symbol: string; readonly meaning: string }[];
      readonly basis?: 'nominal' | 'today';
      readonly note?: string;
    }
  | {
      readonly type: 'scenario';
      readonly name: string;
      readonly assumptions: readonly { readonly label: string; readonly value: string }[];
      readonly summary?: string;
    }
  | {
      readonly type: 'table';
      readonly columns: readonly string[];
      readonly rows: readonly (readonly string[])[];
      readonly caption?: string;
    };
