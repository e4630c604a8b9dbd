import { bindDevice, connectDevice, DEVICE_ID } from "../../../tests/unit/device";
import { exec, initDb, query } from "../../base/db/database";
import { getBinding } from "../../session/binding";
import { adoptTerminalBinding } from "../../session/terminal";
import { pendingPrintCount } from "../../shop/printing/printQueue";
import { approveByPin } from "../access/supervisor";
import { verifyAttendancePin } from "../pins/attendancePin";
import { savePinHash } from "../pins/pinRecords";
import { completeOnline } from "./completeSignIn";

test("staff, rights, PINs and queued prints are deleted when the device moves to another branch, but not by another binding to the same one", async () => {
  const backend = await connectDevice();
  bindDevice(backend);
  await initDb();
  await exec(`INSERT INTO ms_posuser (id, username, role) VALUES ('1', 'ratna', 'owner'), ('2', 'bima', 'staff');
    INSERT INTO ms_posuseraccess (userId, accessKey, flagAllow) VALUES
      ('Merchant Owner', '*', 1), ('Merchant Staff', 'order.void', 1), ('2', '*', 1);
    INSERT INTO tr_printqueue (id) VALUES ('receipt');
    INSERT INTO tr_sync (syncType, pullDateTime) VALUES ('user', '2026-01-01')`);
  await savePinHash("1", "707070");
  await savePinHash("2", "222333");

  const signIn = async (userId: string, pin: string) => {
    const context = getBinding();
    if (!context) throw new Error("The device is not bound.");
    const answer = { userId, token: "t", role: "staff" };
    await completeOnline({ answer, pin, context, deviceId: DEVICE_ID, username: `user${userId}` });
  };
  bindDevice(backend);
  await signIn("3", "808080");
  expect(await pendingPrintCount()).toBe(1);
  expect(await verifyAttendancePin("222333")).toEqual({ ok: true, userId: "2" });
  expect(await approveByPin("222333", "order.void")).toMatchObject({ ok: true, userId: "2" });

  const newBranch = { branchId: "57", branchName: "Bandung", deviceId: DEVICE_ID, tag: "kasir" };
  adoptTerminalBinding({ ...newBranch, terminalId: "11", terminalCode: "BDG1" });
  // This branch also numbers its users from 1.
  await signIn("2", "909090");
  expect(await pendingPrintCount()).toBe(0);
  await exec("INSERT INTO ms_posuser (id, username, role) VALUES ('1', 'dewi', 'owner')");
  await backend.close();
  for (const pin of ["222333", "707070", "808080"]) {
    expect(await verifyAttendancePin(pin)).toEqual({ ok: false });
    expect(await approveByPin(pin, "order.void")).toMatchObject({ ok: false });
  }
  expect(await verifyAttendancePin("909090")).toEqual({ ok: true, userId: "2" });
  expect(await approveByPin("909090", "order.void")).toMatchObject({ ok: false });
  expect(await query("SELECT pullDateTime FROM tr_sync WHERE syncType = 'user'")).toEqual([
    { pullDateTime: "" },
  ]);
});
