/** Told when the seller has answered the question before, here or in another window. */
export const QUESTION_SETTLED_TEXT =
  'この確認には、すでに答えています。今の状態は、商品の画面でご確認ください。';
