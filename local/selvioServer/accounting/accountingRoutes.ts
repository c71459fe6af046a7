import type { Route } from '../route.ts';
import { settlementImportRoutes } from './settlementImportRoutes.ts';

export const accountingRoutes: readonly Route[] = [...settlementImportRoutes];
