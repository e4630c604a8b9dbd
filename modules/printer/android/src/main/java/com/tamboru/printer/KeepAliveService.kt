package com.tamboru.printer

import android.app.Notification
import android.app.NotificationChannel
import android.app.NotificationManager
import android.app.PendingIntent
import android.app.Service
import android.content.Context
import android.content.Intent
import android.os.Build
import android.os.IBinder

private const val CHANNEL = "connection"
private const val NOTICE_ID = 1

fun startKeepAlive(context: Context): Boolean =
  context.startService(Intent(context, KeepAliveService::class.java)) != null

fun stopKeepAlive(context: Context): Boolean =
  context.stopService(Intent(context, KeepAliveService::class.java))

/** Android ends an app that is out of sight, and its live messages with it, unless a notice stands. */
class KeepAliveService : Service() {
  override fun onBind(intent: Intent?): IBinder? = null

  override fun onStartCommand(intent: Intent?, flags: Int, startId: Int): Int {
    // Android may refuse, and would end the app for an error that is thrown here.
    runCatching { startForeground(NOTICE_ID, notice()) }.onFailure { stopSelf() }
    return START_NOT_STICKY
  }

  private fun notice(): Notification {
    val appName = applicationInfo.loadLabel(packageManager).toString()
    val openApp = packageManager.getLaunchIntentForPackage(packageName) ?: Intent()
    return noticeBuilder(appName)
      .setContentTitle(appName)
      .setSmallIcon(appIcon() ?: android.R.drawable.stat_notify_sync_noanim)
      .setContentIntent(PendingIntent.getActivity(this, 0, openApp, PendingIntent.FLAG_IMMUTABLE))
      .setOngoing(true)
      .build()
  }

  /** The icon of all the app's notifications. `app.json` names it, so this module can't know its number. */
  private fun appIcon(): Int? =
    resources.getIdentifier("notification_icon", "drawable", packageName).takeIf { it != 0 }

  @Suppress("DEPRECATION")
  private fun noticeBuilder(channelName: String): Notification.Builder {
    if (Build.VERSION.SDK_INT < 26) return Notification.Builder(this)
    val manager = getSystemService(Context.NOTIFICATION_SERVICE) as NotificationManager
    manager.createNotificationChannel(
      NotificationChannel(CHANNEL, channelName, NotificationManager.IMPORTANCE_LOW),
    )
    return Notification.Builder(this, CHANNEL)
  }
}
