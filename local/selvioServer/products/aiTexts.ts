import { contentTemplateOf, textsWithTemplate } from '../seller/contentTemplates.ts';
import type { SellerState } from '../sellerState.ts';
import { isWithoutName, type Product } from './product.ts';

type Texts = Pick<Product, 'name' | 'description'>;

export const NO_TEXTS: Texts = { name: '', description: '' };

/** Stands in for the AI: quick, without an eye for the photos, and content with what is written already. */
export function writeTexts(seller: SellerState, product: Product, templateId: number | null): void {
  const unwritten = withTemplate(seller, NO_TEXTS, templateId);
  const written = withTemplate(
    seller,
    { name: '写真の商品', description: '写真をご覧ください。' },
    templateId,
  );
  if (isWithoutName(product, product.name)) {
    product.name = written.name;
    product.nameOfAi = written.name;
  }
  if (['', unwritten.description].includes(product.description)) {
    product.description = written.description;
  }
  product.hasTextsOfAi = true;
}

export function withTemplate(seller: SellerState, texts: Texts, templateId: number | null): Texts {
  return templateId === null
    ? texts
    : textsWithTemplate(contentTemplateOf(seller, templateId), texts);
}
