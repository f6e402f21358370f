import {
  type CreatePort,
  FILE_TARGETS,
  filtersFor,
  join,
  type PortFilter,
  type PortInformation,
  progressReporter,
  type ReconnectCallback,
  requiredImage,
  type UpdateProgress,
  USB_PRODUCT,
  weightedSteps,
} from '@pelmora/device-link';
import { ErrorUpdatingBrainAssets, ErrorUpdatingBrainBoot } from '@pelmora/device-vocabulary';
import { currentLine } from '../../../lines';
import { OperationNotSupportedError } from '../../types/HWErrors';
import {
  OrvaneAIVisionAIModelUpdateStates as ModelStep,
  OrvaneAIVisionUpdateStates as Step,
} from '../../types/SerialDeviceEnums';
import { type DeviceType, serialDeviceLog as log, OrvaneSerialDevice } from './OrvaneSerialDevice';

const cameraIds: (number | undefined)[] = [
  USB_PRODUCT.AIVision,
  USB_PRODUCT.MiboAIVision,
  USB_PRODUCT.AIVisionEarly,
];

const firmwareSteps = weightedSteps(
  {
    [Step.LoadingFirmwareFile]: [0, 1],
    [Step.FirmwareUpdate]: [1, 7],
    [Step.Reboot]: [8, 2],
    [Step.done]: [10, 0],
  },
  10,
);
const modelSteps = weightedSteps(
  { [ModelStep.LoadingAIModel]: [0, 2], [ModelStep.UpdatingAIModel]: [2, 8], [ModelStep.done]: [10, 0] },
  10,
);

/** The AI camera on a cable of its own. Its requests go out one at a time and in order, as those of every device do. */
export class OrvaneSerialDeviceAIVision extends OrvaneSerialDevice {
  constructor(createPort?: CreatePort) {
    super(createPort);
    this.on('connectionStateChange', () => this.onAIConnectionStateChange());
  }

  knownTypes(): DeviceType[] {
    return ['AIVision'];
  }
  override getBasePortFilters(): PortFilter[] {
    return filtersFor(currentLine.ownCamera ? USB_PRODUCT.MiboAIVision : USB_PRODUCT.AIVision);
  }

  override processPortInformation(portInfo?: PortInformation): void {
    this.deviceType = cameraIds.includes(portInfo?.usbProductId) ? 'AIVision' : null;
    if (this.deviceType) log.info('AI Vision is connected with portInfo:', portInfo);
    else log.warn('Device other than AI Vision attempting connection with portInfo:', portInfo);
  }
  protected override async recognise(): Promise<boolean> {
    return this.isDeviceAIVision && super.recognise();
  }
  protected override acceptsCamera(productFlags?: number): boolean {
    const isOurs = super.acceptsCamera(productFlags);
    if (!isOurs) this.fireEvent('wrongCamera');
    return isOurs;
  }

  override fetchControllerInfo(): Promise<void> {
    return Promise.reject(new OperationNotSupportedError('unable to pull data from Kelda controller'));
  }
  override downloadProgram(): Promise<boolean> {
    return Promise.reject(new Error('operation not supported'));
  }

  /** Succeeds only when the camera is back and names the new version. */
  override async updateFirmware(progressCallback?: UpdateProgress, reconnectCallback?: ReconnectCallback) {
    this.checkRequiredConnection();
    const report = progressReporter(Step, firmwareSteps, progressCallback);
    await this.updates.run(reconnectCallback, async (askForDevice) => {
      const source = await this.loadFirmware((part) =>
        report(Step.LoadingFirmwareFile, part, 'Loading Firmware File'),
      );
      const { bin, version } = requiredImage(source, 'brain', 'firmware');
      const place = { target: FILE_TARGETS.FILE_TARGET_FLASH, address: 0 };
      if (
        !(await this.files.writeFile('null.bin', bin, place, (part) =>
          report(Step.FirmwareUpdate, part, 'Updating Firmware'),
        ))
      )
        throw new ErrorUpdatingBrainBoot(`status ${this.lastStatus}`);
      report(Step.Reboot, 0, 'Rebooting');
      if (!(await this.updates.restart(askForDevice)) || this.brainVersionSystem?.compare(version) !== 0)
        throw new ErrorUpdatingBrainBoot('the new firmware did not start');
    });
    report(Step.done, 1, 'Update Complete');
  }

  /** The model lies where a brain keeps its assets. Succeeds only when the camera can name it afterwards. */
  async updateAIModel(url: string, onProgress?: UpdateProgress<ModelStep>): Promise<void> {
    this.checkRequiredConnection();
    const report = progressReporter(ModelStep, modelSteps, onProgress);
    const loading = (part: number) => report(ModelStep.LoadingAIModel, part, 'Loading AI Model');
    const file = await this.createOrvaneFWInstance().getBlobFileFromServer(
      url,
      undefined,
      undefined,
      (part) => loading(part * 0.9),
    );
    const model = await this.readBlobAsUint8Array(file, (part) => loading(0.9 + part * 0.1));
    const isWritten = await this.files.writeFile(
      'model.bin',
      model,
      { target: FILE_TARGETS.FILE_TARGET_A1, address: 0 },
      (_, done, total) => report(ModelStep.UpdatingAIModel, done / total, 'Updating AI Model'),
    );
    if (!isWritten || !(await this.AIGetModel())?.name)
      throw new ErrorUpdatingBrainAssets('the model was not taken');
    report(ModelStep.done, 1, 'Update Complete');
  }

  async readBlobAsUint8Array(blob: Blob, progressCallback?: (fraction: number) => void): Promise<Uint8Array> {
    const chunks: Uint8Array[] = [];
    let loaded = 0;
    try {
      const reader = blob.stream().getReader();
      for (let read = await reader.read(); !read.done; read = await reader.read()) {
        chunks.push(read.value);
        loaded += read.value.length;
        progressCallback?.(loaded / blob.size);
      }
    } catch (cause) {
      throw new Error('Failed to read the AI model file as ArrayBuffer', { cause });
    }
    return join(...chunks);
  }
}
