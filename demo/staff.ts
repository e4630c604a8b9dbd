import type { Merchant, StaffMember } from "./merchant";

/** By id, user name or e-mail, however it is written. */
export function findStaff({ staff }: Merchant, name: string): StaffMember | undefined {
  const wanted = name.trim().toLowerCase();
  return staff.find(({ id, username, email }) => [id, username, email].includes(wanted));
}

export const isOwner = ({ role }: StaffMember) => role === "Merchant Owner";
