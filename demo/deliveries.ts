/** An order that a courier brings to a guest, as stored by the delivery service. */
export type DemoDelivery = {
  /** The order's number. */
  orderId: string;
  branchId: string;
  /** The id of the courier's booking. Empty until a courier is booked. */
  bookingId: string;
  customerName: string;
  subtotal: number;
  ongkir: number;
  grandTotal: number;
  status: "OUTSTANDING" | "APPROVED" | "BOOKED" | "SCHEDULED" | "ONGOING" | "DELIVERED";
};

export function createDeliveries(): DemoDelivery[] {
  return [
    {
      orderId: "TO-1203",
      branchId: "B001",
      bookingId: "BOOK-1",
      customerName: "Maya Lestari",
      subtotal: 54000,
      ongkir: 12000,
      grandTotal: 66000,
      status: "ONGOING",
    },
    {
      orderId: "TO-1198",
      branchId: "B001",
      bookingId: "",
      customerName: "Hendra Gunawan",
      subtotal: 73000,
      ongkir: 15000,
      grandTotal: 88000,
      status: "OUTSTANDING",
    },
  ];
}
