import hidden from '../../kit/hidden.module.css';
import type { ArticleBlock } from '../articleTypes.ts';
import styles from './ArticleFigure.module.css';
import { renderLearnChart } from './learnCharts.tsx';

type FigureProps = Extract<ArticleBlock, { readonly type: 'figure' }>;

export function ArticleFigure(figure: FigureProps) {
  const { alt, caption, sourceNote } = figure;
  return (
    <figure className={styles['figure']}>
      <FigureMedia {...figure} />
      <p className={hidden['hidden']}>{alt}</p>
      <figcaption>
        {caption}
        {sourceNote && <cite> {sourceNote}</cite>}
      </figcaption>
    </figure>
  );
}

/** Shows the chart or the picture or, if there is neither, the description. */
function FigureMedia({ alt, chartId, image }: FigureProps) {
  const chart = chartId && renderLearnChart(chartId);
  if (chart) {
    return (
      <div role="img" aria-label={alt}>
        {chart}
      </div>
    );
  }
  if (image) return <img src={`/learn/images/${image.src}`} alt={alt} />;
  return <p>{alt}</p>;
}
