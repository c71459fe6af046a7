import type { Route } from '../route.ts';
import { aiTextRoutes } from './aiTextRoutes.ts';
import { contentEditRoutes } from './contentEditRoutes.ts';
import { duplicateProductRoutes } from './duplicateProductRoutes.ts';
import { mobileLoginRoutes } from './mobileLoginRoutes.ts';
import { photoRoutes } from './photoRoutes.ts';
import { productCopyRoutes } from './productCopyRoutes.ts';
import { productCreationRoutes } from './productCreationRoutes.ts';
import { productDetailRoutes } from './productDetailRoutes.ts';
import { productImageRoutes } from './productImageRoutes.ts';
import { productListRoutes } from './productListRoutes.ts';
import { productOrganizingRoutes } from './productOrganizingRoutes.ts';
import { productTrashRoutes } from './productTrashRoutes.ts';

export const productRoutes: readonly Route[] = [
  ...aiTextRoutes,
  ...contentEditRoutes,
  ...duplicateProductRoutes,
  ...mobileLoginRoutes,
  ...photoRoutes,
  ...productCopyRoutes,
  ...productCreationRoutes,
  ...productDetailRoutes,
  ...productImageRoutes,
  ...productListRoutes,
  ...productOrganizingRoutes,
  ...productTrashRoutes,
];
