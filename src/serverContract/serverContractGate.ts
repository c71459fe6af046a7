import type { HttpReply, HttpRequest, HttpSending } from '#serverPorts/client/httpSending.ts';
import {
  reportServerCondition,
  type SelvioServerClientSettings,
  type ServerConditionReporting,
  serverExchangeOf,
  versionHeadersOf,
} from '#serverPorts/client/selvioServerClient.ts';
import { readServerAnswer } from '#serverPorts/client/serverAnswer.ts';
import {
  type ServerContractAgreement,
  ServerContractAgreementKind,
  serverContractAgreementOf,
} from './serverContractAgreement.ts';

/** Asks the server once which version of the interface it speaks. */
export class ServerContractGate {
  private reading: Promise<ServerContractAgreement> | null = null;

  constructor(
    private readonly httpSending: HttpSending,
    private readonly settings: SelvioServerClientSettings,
    /** Until the agreement no other request gets an answer that could tell of these. */
    private readonly conditionReporting: ServerConditionReporting = {},
  ) {}

  readAgreement(): Promise<ServerContractAgreement> {
    this.reading ??= this.askServer();
    return this.reading;
  }

  private async askServer(): Promise<ServerContractAgreement> {
    const reply = await this.httpSending.sendHttpRequest({
      method: 'GET',
      url: `${this.settings.apiBaseUrl}/api/server-contract/`,
      headers: versionHeadersOf(this.settings),
      body: null,
    });
    const exchange = serverExchangeOf(reply);
    reportServerCondition(exchange, this.conditionReporting);
    const agreement = serverContractAgreementOf(readServerAnswer(exchange));
    if (agreement.kind === ServerContractAgreementKind.UNCONFIRMED) this.reading = null;
    return agreement;
  }
}

/** Sends nothing to a server that does not speak our version of the interface. */
export class ContractGatedHttpSending implements HttpSending {
  constructor(
    private readonly contractGate: ServerContractGate,
    private readonly httpSending: HttpSending,
  ) {}

  async sendHttpRequest(request: HttpRequest): Promise<HttpReply> {
    const agreement = await this.contractGate.readAgreement();
    return agreement.kind === ServerContractAgreementKind.AGREED
      ? this.httpSending.sendHttpRequest(request)
      : { isReached: false };
  }
}
