import type { Route } from '../route.ts';
import { accountingScreenRoutes } from './accountingScreenRoutes.ts';
import { settlementImportRoutes } from './settlementImportRoutes.ts';
import { taxCsvSettingRoutes } from './taxCsvSettingRoutes.ts';
import { taxExportRoutes } from './taxExportRoutes.ts';

export const accountingRoutes: readonly Route[] = [
  ...accountingScreenRoutes,
  ...settlementImportRoutes,
  ...taxCsvSettingRoutes,
  ...taxExportRoutes,
];
