/*
 * Turns a market configuration into a model that generates paths of returns and inflation. The
 * `type` of the configuration picks one maker, either from the parametric models or from those
 * that replay history, and narrows the configuration to the one which that maker takes. The
 * maker's result goes back as it is, and an error it throws passes straight through. Nothing is
 * kept between calls.
 */
import {
  createEmpiricalModel,
  createHistoricalModel,
  createReversedHistoryModel,
  createStationaryBootstrapModel,
  type EmpiricalConfig,
  type HistoricalConfig,
  type ReversedHistoryConfig,
  type StationaryConfig,
} from './historicalModels.ts';
import type { MarketModel } from './marketModel.ts';
import {
  type Ar1Config,
  type CapeConditionedConfig,
  createAR1Model,
  createCapeConditionedModel,
  createGarchModel,
  createGaussianModel,
  createInflationRegimeModel,
  createLognormalModel,
  createRegimeSwitchModel,
  createStudentTModel,
  createUserShockModel,
  type GarchConfig,
  type GaussianConfig,
  type InflationRegimeConfig,
  type LognormalConfig,
  type RegimeSwitchConfig,
  type StudentTConfig,
  type UserShockConfig,
} from './parametricModels.ts';

/**
 * The literal `type` of each member tells them apart. A new member also needs a case in
 * `createMarketModel`, which does not compile without it.
 */
export type MarketModelConfig =
  | LognormalConfig
  | StudentTConfig
  | RegimeSwitchConfig
  | CapeConditionedConfig
  | GarchConfig
  | InflationRegimeConfig
  | UserShockConfig
  | GaussianConfig
  | Ar1Config
  | HistoricalConfig
  | StationaryConfig
  | EmpiricalConfig
  | ReversedHistoryConfig;

/**
 * Throws for an unknown `type`, for a figure outside its limits, and for an input that the model no
 * longer has.
 */
export function createMarketModel(config: MarketModelConfig): MarketModel {
  switch (config.type) {
    case 'lognormal':
      return createLognormalModel(config);
    case 'student-t':
      return createStudentTModel(config);
    case 'regime-switch':
      return createRegimeSwitchModel(config);
    case 'cape-conditioned':
      return createCapeConditionedModel(config);
    case 'garch':
      return createGarchModel(config);
    case 'inflation-regime':
      return createInflationRegimeModel(config);
    case 'user-shock':
      return createUserShockModel(config);
    case 'gaussian':
      return createGaussianModel(config);
    case 'ar1':
      return createAR1Model(config);
    case 'historical':
      return createHistoricalModel(config);
    case 'stationary':
      return createStationaryBootstrapModel(config);
    case 'empirical':
      return createEmpiricalModel(config);
    case 'reversed-history':
      return createReversedHistoryModel(config);
    default: {
      // By the types nothing is left over here, so the cast is what lets `type` be read for the
      // message. Parsed JSON can still get this far at run time.
      const { type } = config satisfies never as { readonly type: unknown };
      throw new Error(`Unknown market model type: ${type}`);
    }
  }
}
