/** The standard USB descriptors, and the functional descriptor of DFU 1.1. */
import { viewOf } from '../protocol/bytes';

export const DescriptorType = {
  device: 1,
  configuration: 2,
  string: 3,
  interface: 4,
  dfuFunctional: 0x21,
} as const;
export const DFU_CLASS = 0xfe;
export const DFU_SUBCLASS = 0x01;

/** Reads fields that lie one after the other, each with its width. */
function readFields<Name extends string>(bytes: Uint8Array, widths: Record<Name, 1 | 2>) {
  const view = viewOf(bytes);
  let at = 0;
  const entries = Object.entries<1 | 2>({ bLength: 1, bDescriptorType: 1, ...widths }).map(
    ([name, width]) => {
      at += width;
      return [name, width === 1 ? view.getUint8(at - 1) : view.getUint16(at - 2, true)];
    },
  );
  return Object.fromEntries(entries) as Record<Name | 'bLength' | 'bDescriptorType', number>;
}

export const parseDeviceDescriptor = (bytes: Uint8Array) =>
  readFields(bytes, {
    bcdUSB: 2,
    bDeviceClass: 1,
    bDeviceSubClass: 1,
    bDeviceProtocol: 1,
    bMaxPacketSize: 1,
    idVendor: 2,
    idProduct: 2,
    bcdDevice: 2,
    iManufacturer: 1,
    iProduct: 1,
    iSerialNumber: 1,
    bNumConfigurations: 1,
  });

export const parseFunctionalDescriptor = (bytes: Uint8Array) =>
  readFields(bytes, { bmAttributes: 1, wDetachTimeOut: 2, wTransferSize: 2, bcdDFUVersion: 2 });

export type FunctionalDescriptor = ReturnType<typeof parseFunctionalDescriptor>;
export interface RawDescriptor {
  bLength: number;
  bDescriptorType: number;
  data: Uint8Array;
}

export const parseInterfaceDescriptor = (bytes: Uint8Array) => ({
  ...readFields(bytes, {
    bInterfaceNumber: 1,
    bAlternateSetting: 1,
    bNumEndpoints: 1,
    bInterfaceClass: 1,
    bInterfaceSubClass: 1,
    bInterfaceProtocol: 1,
    iInterface: 1,
  }),
  descriptors: [] as (FunctionalDescriptor | RawDescriptor)[],
});

export type InterfaceDescriptor = ReturnType<typeof parseInterfaceDescriptor>;
export type SubDescriptor = InterfaceDescriptor | FunctionalDescriptor | RawDescriptor;

/** A descriptor of length 0 ends the walk: nothing tells where the next would begin. */
export function parseSubDescriptors(bytes: Uint8Array): SubDescriptor[] {
  const all: SubDescriptor[] = [];
  let current: InterfaceDescriptor | undefined;
  for (let rest = bytes; rest.length > 2 && rest[0]! > 0; rest = rest.subarray(rest[0])) {
    const [bLength = 0, bDescriptorType = 0] = rest;
    const data = rest.slice(0, bLength);
    if (bDescriptorType === DescriptorType.interface) {
      current = parseInterfaceDescriptor(data);
      all.push(current);
      continue;
    }
    const inDfu = current?.bInterfaceClass === DFU_CLASS && current.bInterfaceSubClass === DFU_SUBCLASS;
    const isFunctional = inDfu && bDescriptorType === DescriptorType.dfuFunctional;
    const descriptor = isFunctional ? parseFunctionalDescriptor(data) : { bLength, bDescriptorType, data };
    all.push(descriptor);
    current?.descriptors.push(descriptor);
  }
  return all;
}

export const parseConfigurationDescriptor = (bytes: Uint8Array) => ({
  ...readFields(bytes, {
    wTotalLength: 2,
    bNumInterfaces: 1,
    bConfigurationValue: 1,
    iConfiguration: 1,
    bmAttributes: 1,
    bMaxPower: 1,
  }),
  descriptors: parseSubDescriptors(bytes.subarray(9)),
});

export const dfuPropertiesOf = (descriptor: FunctionalDescriptor) => ({
  WillDetach: Boolean(descriptor.bmAttributes & 0x08),
  ManifestationTolerant: Boolean(descriptor.bmAttributes & 0x04),
  CanUpload: Boolean(descriptor.bmAttributes & 0x02),
  CanDnload: Boolean(descriptor.bmAttributes & 0x01),
  TransferSize: descriptor.wTransferSize,
  DetachTimeOut: descriptor.wDetachTimeOut,
  DFUVersion: descriptor.bcdDFUVersion,
});
export type DFUProperties = ReturnType<typeof dfuPropertiesOf>;
