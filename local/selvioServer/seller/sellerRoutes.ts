import type { Route } from '../route.ts';
import { contactRoutes } from './contactRoutes.ts';
import { contentTemplateRoutes } from './contentTemplateRoutes.ts';
import { platformAccountRoutes } from './platformAccountRoutes.ts';
import { selectedPlatformRoutes } from './selectedPlatformRoutes.ts';
import { sellerSettingsRoutes } from './sellerSettingsRoutes.ts';
import { sessionRoutes } from './sessionRoutes.ts';

export const sellerRoutes: readonly Route[] = [
  ...contactRoutes,
  ...contentTemplateRoutes,
  ...platformAccountRoutes,
  ...selectedPlatformRoutes,
  ...sellerSettingsRoutes,
  ...sessionRoutes,
];
