/**
 * Technical names of device functions. The screens for printers and card machines show some of
 * them, which helps to find faults.
 */
export const NATIVE_PREF_KEYS = {
  bluetoothPrinter: "bluetooth_printer",
  usbPrinter: "usb_printer",
  bcaApos: "bca_apos",
  bcaAposCallback: "bca_apos_callback",
  cameraCheck: "camera_check",
  autoTimeCheck: "check_auto_time_setting",
  uvcScanner: "usb_uvc_scanner",
} as const;
