import {
  array,
  boolean,
  double,
  duration,
  enumeration,
  instant,
  int32,
  int64,
  optional,
  record,
  type Type,
  taggedUnion,
  text,
} from '../../core/Codec';
import { id } from '../../core/Id';

const DisplayMessage = record('DisplayMessage', { title: text, subtitle: optional(text) });
/** How the customer sees the message, and how the customer's reply is displayed. */
const displays = { sendMessageDisplay: DisplayMessage, responseMessageDisplay: DisplayMessage };

const Location = record('Location', {
  latitude: optional(double),
  longitude: optional(double),
  radius: optional(double),
  title: text,
});
const TimeSlot = record('TimeSlot', { duration, startTime: instant, slotId: text });

const ListPickerItem = record('ListPickerItem', {
  identifier: text,
  imageUrl: optional(text),
  subtitle: optional(text),
  title: text,
});
const ListPickerSection = record('ListPickerSection', {
  items: array(ListPickerItem),
  title: text,
  multipleSelection: boolean,
});

const Endpoints = record('Endpoints', {
  fallbackUrl: optional(text),
  orderTrackingUrl: optional(text),
  paymentMethodUpdateUrl: optional(text),
  shippingContactUpdateUrl: optional(text),
  shippingMethodUpdateUrl: optional(text),
});
const Item = record('Item', {
  amount: int64,
  label: text,
  tpe: enumeration('ApplePayLineItemType', 'final', 'pending'),
});
const ShippingOption = record('ShippingOption', { amount: text, detail: text, identifier: text, label: text });
const RequiredShippingContactFields = enumeration(
  'RequiredShippingContactFields',
  'postalAddress',
  'name',
  'phoneticName',
  'phone',
  'email',
);

/** The content of a message that is sent over Apple Business Chat. */
export const AppleMessageType = taggedUnion('MessageType', {
  TimePicker: {
    image: optional(text),
    location: optional(Location),
    timeZone: optional(int32),
    title: text,
    slots: array(TimeSlot),
    ...displays,
  },
  OAuth2: displays,
  IMessageExtension: { bid: text, appIconUrl: text, appId: text, appName: text, ...displays, urlData: text },
  SimpleMessage: { text },
  ApplePay: {
    endpoints: Endpoints,
    items: array(Item),
    totalText: text,
    ...displays,
    shipping: array(ShippingOption),
    requiredShippingContactFields: array(RequiredShippingContactFields),
    currencyCode: text,
    paymentGW: id,
  },
  RichVideoMessage: { title: text, videoUrl: text, mime: text, url: text },
  ListPicker: { sections: array(ListPickerSection), ...displays },
  RichImageMessage: { imageUrl: text, title: text, mime: text, url: text },
});
export type AppleMessageType = Type<typeof AppleMessageType>;
