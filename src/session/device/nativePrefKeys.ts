/** The names of the device's own settings, for finding faults. */
export const NATIVE_PREF_KEYS = {
  bluetoothPrinter: "bluetooth_printer",
  usbPrinter: "usb_printer",
  bcaApos: "bca_apos",
  bcaAposCallback: "bca_apos_callback",
  cameraCheck: "camera_check",
  autoTimeCheck: "check_auto_time_setting",
  uvcScanner: "usb_uvc_scanner",
} as const;
