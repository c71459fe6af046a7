import type { SalesServerPort } from '../salesScreenPorts.ts';
import { LinkingForm, type LinkingInputs } from './LinkingForm.tsx';
import { LinkTargetPicker } from './LinkTargetPicker.tsx';
import { useLinkTarget } from './useLinkTarget.ts';

export function LinkToProductWindow({
  headline,
  serverPort,
  ...linking
}: LinkingInputs & { readonly serverPort: SalesServerPort }) {
  const target = useLinkTarget();
  const productId = target.product?.productId;
  const variationId = target.variationChoice?.variationId;
  return (
    <LinkingForm
      {...linking}
      title="商品に紐付ける"
      description={`「${headline}」の売却を、Selvio の商品に紐付けます。紐付けると、この売却を確かめてから記録し、その商品の在庫を減らします。`}
      confirmLabel="紐付ける"
      onConfirm={
        productId && variationId
          ? () => linking.answering.linkToProduct({ productId, variationId })
          : null
      }
    >
      <LinkTargetPicker serverPort={serverPort} target={target} />
    </LinkingForm>
  );
}
