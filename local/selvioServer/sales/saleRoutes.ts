import type { Route } from '../route.ts';
import { doubleSaleRoutes } from './doubleSaleRoutes.ts';
import { saleIntakeAnswerRoutes } from './saleIntakeAnswerRoutes.ts';
import { saleIntakeRoutes } from './saleIntakeRoutes.ts';
import { salesListRoutes } from './salesListRoutes.ts';
import { soldSaleRoutes } from './soldSaleRoutes.ts';
import { stockReturnRoutes } from './stockReturnRoutes.ts';

export const saleRoutes: readonly Route[] = [
  ...doubleSaleRoutes,
  ...saleIntakeAnswerRoutes,
  ...saleIntakeRoutes,
  ...salesListRoutes,
  ...soldSaleRoutes,
  ...stockReturnRoutes,
];
