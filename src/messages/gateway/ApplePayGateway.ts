import { array, enumeration, record, type Type, text, withDefault } from '../../core/Codec';
import { GatewayId } from '../shared/Ids';

const MerchantCapabilities = enumeration(
  'MerchantCapabilities',
  'supports3DS',
  'supportsCredit',
  'supportsDebit',
  'supportsEMV',
);

const SupportedNetworks = enumeration(
  'SupportedNetworks',
  'amex',
  'cartesBancaires',
  'chinaUnionPay',
  'discover',
  'eftpos',
  'electron',
  'elo',
  'interac',
  'jcb',
  'mada',
  'maestro',
  'masterCard',
  'privateLabel',
  'visa',
  'vPay',
);

const RequiredBillingContactFields = enumeration('RequiredBillingContactFields', 'postalAddress');

const ClientApplePayGatewayConfiguration = record('ClientApplePayGatewayConfiguration', {
  label: text,
  merchantId: text,
  merchantDomain: text,
  merchantDisplayName: text,
  capabilities: record('Capabilities', {
    merchantCapabilities: withDefault(array(MerchantCapabilities), []),
    supportedNetworks: withDefault(array(SupportedNetworks), []),
  }),
  paymentUrl: text,
  countryCode: text,
  currencyCode: text,
  supportedCountries: withDefault(array(text), []),
  requiredBillingContactFields: withDefault(array(RequiredBillingContactFields), []),
});

/** The configuration of payments in Apple Business Chat. */
export const ApplePayGateway = record('ApplePayGateway', {
  gwId: GatewayId,
  cfg: ClientApplePayGatewayConfiguration,
});
export type ApplePayGateway = Type<typeof ApplePayGateway>;
