import { rememberingAnswers } from '#screens/catalogue/serverAnswers/rememberingAnswers.ts';
import type { CategoryAttributeFieldsPort } from '#screens/server/listingFields/categoryAttributeServers.ts';

/** Reads the details of a category once, for all sections that show them. */
export function rememberingCategoryAttributeFieldsPort(
  port: CategoryAttributeFieldsPort,
): CategoryAttributeFieldsPort {
  return { readCategoryAttributeFields: rememberingAnswers(port.readCategoryAttributeFields) };
}
