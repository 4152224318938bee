import { expect, test } from 'vitest';
import { formatMetricValue, formatScenarioDelta } from './metricFormats.ts';

test('figures and their changes are written as what they are', () => {
  expect([
    formatMetricValue(null, 'depletionYear'),
    formatMetricValue(null, 'money'),
    formatMetricValue(0.9234, 'percent'),
    formatMetricValue(2, 'number'),
  ]).toEqual(['never', '—', '92.3%', '2']);
  expect([
    formatScenarioDelta(null, 'depletionYear'),
    formatScenarioDelta(0, 'money'),
    formatScenarioDelta(1e-9, 'money'),
    formatScenarioDelta(0, 'percent'),
    formatScenarioDelta(12_345, 'money'),
    formatScenarioDelta(-0.015, 'percent'),
    formatScenarioDelta(1, 'year'),
    formatScenarioDelta(-3, 'depletionYear'),
  ]).toEqual(['—', '$0', '$0', '0.0 pp', '+$12k', '−1.5 pp', '+1 year', '−3 years']);
});
