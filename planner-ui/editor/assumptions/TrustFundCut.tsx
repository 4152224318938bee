import { TRUSTEES_DEFAULT_SS_HAIRCUT } from '#engine/params/planningFigures.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { NumberField, PercentField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { Fields } from '../../kit/Fields.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { Subsection } from '../Subsection.tsx';
import { parameterSource } from './parameterSource.ts';

export function TrustFundCut() {
  const { plan, update } = usePlan();
  const { ssHaircut } = plan.assumptions;
  const set = (cut: typeof ssHaircut) =>
    update(({ assumptions }) => {
      assumptions.ssHaircut = cut;
    });
  return (
    <Subsection title="Social Security trust fund">
      <Fields>
        <CheckboxField
          label="Model a benefit cut"
          help="Model a benefit cut if the Social Security trust fund exhausts reserves."
          hint={`The 2026 Trustees Report projects depletion around ${TRUSTEES_DEFAULT_SS_HAIRCUT.fromYear} absent action.`}
          learn={LEARN.ssTrustFund}
          source={parameterSource('social-security')}
          value={ssHaircut !== null}
          onCommit={(isCut) => set(isCut ? { ...TRUSTEES_DEFAULT_SS_HAIRCUT } : null)}
        />
        {ssHaircut && (
          <>
            <NumberField
              path="assumptions.ssHaircut.fromYear"
              value={ssHaircut.fromYear}
              onCommit={(year) =>
                set({
                  ...ssHaircut,
                  fromYear: Math.round(year ?? TRUSTEES_DEFAULT_SS_HAIRCUT.fromYear),
                })
              }
            />
            <PercentField
              path="assumptions.ssHaircut.cutPct"
              value={ssHaircut.cutPct}
              onCommit={(cutPct) =>
                set({ ...ssHaircut, cutPct: cutPct ?? TRUSTEES_DEFAULT_SS_HAIRCUT.cutPct })
              }
            />
          </>
        )}
      </Fields>
    </Subsection>
  );
}
