import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { type CreatedSalesReport, createdSalesReportOfStoredValue } from './createdSalesReport.ts';

export const CREATED_SALES_REPORT_STORAGE_NAME = 'mercariShops.createdSalesReport.v1';

/** Never throws: without it, only another report is made. */
export class CreatedSalesReportMemory {
  readonly #storage: DeviceStorage;

  constructor(storage: DeviceStorage) {
    this.#storage = storage;
  }

  async readCreatedSalesReport(): Promise<CreatedSalesReport | null> {
    try {
      const value = await this.#storage.readStoredValue(CREATED_SALES_REPORT_STORAGE_NAME);
      return createdSalesReportOfStoredValue(value);
    } catch {
      return null;
    }
  }

  async keepCreatedSalesReport(report: CreatedSalesReport): Promise<void> {
    try {
      await this.#storage.writeStoredValue(CREATED_SALES_REPORT_STORAGE_NAME, report);
    } catch (failure) {
      console.warn('[executor] 作った売上の報告を覚えられなかった', failure);
    }
  }

  async forgetCreatedSalesReport(): Promise<void> {
    try {
      await this.#storage.removeStoredValue(CREATED_SALES_REPORT_STORAGE_NAME);
    } catch (failure) {
      console.warn('[executor] 作った売上の報告を忘れられなかった', failure);
    }
  }
}
