import { shareTextPort } from '../controls/console';
import { hostFilesPort } from '../controls/hostFiles';
import { setNativeAnalytics } from '../GA';
import { utf16ToBase64 } from '../helpers';
import { PlatformIsAndroid } from '../platformInfo';
import { askForMissingServices } from './androidServices';
import { nativeInterface as host } from './index';

/** Joins the program to the phone or tablet app that it runs in. */
export async function startPhone(): Promise<void> {
  hostFilesPort.connect(host);
  shareTextPort.connect({
    async shareText(text, name, extension) {
      await host.shareTXT(utf16ToBase64(text), name, extension);
    },
  });
  setNativeAnalytics((...event) => {
    host.sendNativeGAEvent(...event).catch(() => {});
  });
  if (PlatformIsAndroid) await askForMissingServices();
}
