import { useMemo } from 'react';
import type { PacketRecommendation } from '#archive-parser/records/firm/packetConfigRules.ts';
import type { Plan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { inPageWords } from '#planner-ui/reports/reportPageLabels.ts';
import { NO_FIGURES, NO_YEARS, useProjection } from '#planner-ui/workspace/useProjection.ts';
import { buildReportModel } from '#report-model/reportModel.ts';
import type { ReportModel } from '#report-model/reportModelTypes.ts';

/** The figures that a packet shows. */
export interface PacketModel {
  readonly ok: true;
  readonly view: PlanProjection;
  readonly model: ReportModel;
}

interface NoFigures {
  readonly ok: false;
  /** A sentence that says why there are no figures. */
  readonly error: string;
}

export function usePacketModel(
  plan: Plan,
  advisorRecommendations: readonly PacketRecommendation[],
): PacketModel | NoFigures {
  const view = useProjection(plan, projectionStartYear(plan, new Date()));
  return useMemo(() => {
    if (!view) return { ok: false, error: NO_FIGURES };
    const { result, summary, startYear } = view;
    if (result.years.length === 0) return { ok: false, error: NO_YEARS };
    const input = { plan, result, summary, startYear, advisorRecommendations };
    return { ok: true, view, model: inPageWords(buildReportModel(input), plan) };
  }, [plan, view, advisorRecommendations]);
}
